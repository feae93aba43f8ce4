// The rules engine from outside: text lines in through apij2c, text lines out through apic2j.
#pragma once

// Runs one or several lines. The result is that of the last line: 0, or what "hash", "rndpeek" and the like ask for.
extern "C" int apij2c(const char* lines);
int apij2cpp(const char* lines);  // the same with C++ linkage

// One level line, word by word, ended by a null pointer. A peeked level's lines go to the host as "meta" lines.
void apij2cv(const char* word, ...);

// Defined by the host. Its result after a "create" line is the id of the new sprite, 2 or more.
extern "C" int apic2j(const char* line);

// Defined by the catalogues: deliver the lines of a level through apij2cv. 0 found, 1 no such level.
int k3loadlevel2(int level);
int k3loadtestlevel(int level);
int k3loadqalevel(int level);

// Run a level's lines, or only tell them to the host. 0 found, 1 no such level.
int k3loadlevel(int level);
int k3peeklevel(int level);

// 1: level lines are run; 0: they are told to the host.
extern int k3loadreal;
