/*
 * Checks that saved values survive restarts, damaged files, failed writes and a kill. A test sets
 * values, flushes, often alters the files by hand, and opens the store again to see what is read
 * back. A small store is written as one file; once a ballast of 100000 letters makes it large, a
 * flush appends to a second file ending in .changes, which is why several tests set that ballast
 * first. Values set after the last flush are gone after a restart.
 */
#include "stage/store.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cstring>
#include <thread>

#include "stage/files.h"
#include "tests/stage/folder.h"
#include "tests/stage/no_descriptors.h"

using namespace stage;

namespace {

// folder stands before file because file is built from it. Opening "" at the end takes the store
// off the file before the folder is destroyed.
struct Store : testing::Test {
  Folder folder;
  std::string file = folder / "settings.plist";
  void SetUp() override { store::open(file); }
  void TearDown() override { store::open(""); }
  void restart() { store::open(file); }
};

}  // namespace

TEST_F(Store, KeepsWhatWasFlushed) {
  store::set("gems", -20);
  store::set("sound", true);
  store::set("name", "a <b>");
  store::flush();
  // Neither this change nor the removal is flushed: both count at once, and both are undone by the
  // restart.
  store::set("gems", 5);
  store::remove("name");
  EXPECT_EQ(store::get("gems", 0), 5);
  EXPECT_EQ(store::get("name", "none"), "none");
  restart();
  EXPECT_EQ(store::get("gems", 0), -20);
  EXPECT_TRUE(store::get("sound", false));
  EXPECT_EQ(store::get("name", "none"), "a <b>");
  // A value of another type than the default is treated as missing.
  EXPECT_EQ(store::get("gems", "another type"), "another type");
  EXPECT_EQ(store::get("name", 7), 7);
}

TEST_F(Store, FollowsTheWritableFolder) {
  store::set("gems", 500);
  store::flush();
  Folder elsewhere;
  files::setWritable(elsewhere.path);
  // With an empty path the store uses settings.plist in the writable folder and goes along when
  // that folder changes. The values of the new folder are read, and "early", set but not yet
  // flushed, is kept beside them.
  store::open("");
  EXPECT_EQ(store::get("gems", 0), 0);
  store::set("name", "early");
  files::setWritable(folder.path);
  EXPECT_EQ(store::get("gems", 0), 500);
  EXPECT_EQ(store::get("name", ""), "early");
  files::setWritable("");
}

TEST_F(Store, WritesOnlyWhenAValueHasChanged) {
  store::set("gems", 1);
  store::flush();
  // With the file gone, any write would show by bringing it back.
  files::remove(file);
  store::set("gems", 1);
  store::remove("unknown");
  store::flush();
  EXPECT_FALSE(files::exists(file));
  // true in place of 1 is a change of type, and that counts as a change.
  store::set("gems", true);
  store::flush();
  EXPECT_TRUE(files::exists(file));
}

TEST_F(Store, SetsAsideWhatItCannotRead) {
  // The first text breaks off inside its only key, the second is well formed but holds no
  // dictionary. Neither yields a value, so each is moved to a name of its own before the next
  // flush writes the file anew.
  for (const char* text : {"<plist><dict><key>gems", "<plist><array/></plist>"}) {
    files::write(file, text);
    restart();
    EXPECT_EQ(store::get("gems", 3), 3);
    store::set("gems", 4);
    store::flush();
  }
  EXPECT_EQ(files::read(file + ".broken"), "<plist><dict><key>gems");
  EXPECT_EQ(files::read(file + ".broken2"), "<plist><array/></plist>");
}

TEST_F(Store, DamageCostsOnlyTheKeysThatItHits) {
  const auto damage = [&](const std::string& path, const std::string& from, const std::string& to) {
    std::string text = files::read(path).value();
    // Replaces the last place where from occurs. It must occur, or replace() throws.
    files::write(path, text.replace(text.rfind(from), from.size(), to));
    restart();
    restart();  // what was saved is in the file again
    return std::to_string(store::get("a", 0)) + " " + store::get("b", "-") + " " +
           std::to_string(store::get("c", false)) + " " + std::to_string(store::get("gems", 0));
  };
  const auto setAll = [] {
    store::set("a", 12);
    store::set("b", "<key>\n");
    store::set("c", true);
    store::set("gems", 500);
    store::flush();
  };
  // left is what should remain, in the order a, b, c, gems; 0 or - stands for a key that was lost.
  const struct {
    const char *from, *to, *left;
  } cases[] = {{"ist>\n", "", "12 <key>\n 1 500"},       {"<?xml", "\xFF", "12 <key>\n 1 500"},
               {">12<", ">1x<", "0 <key>\n 1 500"},      {"</string>", "</strinf>", "12 - 1 500"},
               {"<key>c", "<kez>c", "12 <key>\n 0 500"}, {"0</integer>\n</dict>\n</plist>\n", "", "12 <key>\n 1 0"}};
  for (const auto& one : cases) {
    setAll();
    EXPECT_EQ(damage(file, one.from, one.to), one.left) << one.from;
  }

  store::set("ballast", std::string(100000, 'x'));
  // 7 goes into the whole file, and the 12 from setAll() only into the changes. With that change
  // damaged, a falls back to 7 and the other three keep their values.
  store::set("a", 7);
  store::flush();
  setAll();
  EXPECT_EQ(damage(file + ".changes", " i12", "!i12"), "7 <key>\n 1 500");
}

TEST_F(Store, ADamagedKeyDoesNotTakeThePlaceOfAnother) {
  for (int i = 0; i < 17; ++i) store::set("counter" + std::to_string(i), 100 + i);
  store::flush();
  const std::string whole = files::read(file).value();
  // The first damage would turn counter10 into counter1 if the bad byte were just dropped. The
  // others make two entries of the same name, and the true one has to win: 114 rather than 110 for
  // counter14, and 110 rather than 114 for counter10.
  const struct {
    const char *key, *damaged;
    int victim;
  } cases[] = {{"counter10<", "counter1\xB0<", 1}, {"counter10<", "counter14<", 14}, {"counter14<", "counter10<", 10}};
  for (const auto& one : cases) {
    std::string text = whole;
    files::write(file, text.replace(text.find(one.key), strlen(one.key), one.damaged));
    restart();
    // A changed value makes the flush write, so the second restart reads what the store itself
    // made of the damage.
    store::set("lives", one.victim);
    store::flush();
    restart();
    EXPECT_EQ(store::get("counter" + std::to_string(one.victim), 0), 100 + one.victim) << one.damaged;
  }
}

TEST_F(Store, WhatADamagedChangeMayHaveRemovedIsDoubtful) {
  const std::string journal = file + ".changes";
  store::set("ballast", std::string(100000, 'x'));
  store::set("due", "GEMS01");
  store::flush();
  store::set("due", "");
  store::set("gems", 50);
  store::flush();
  // The length after the first flush to the journal. The loop damages only what lies before it,
  // and the second flush stands behind, so the damage can't pass for an end that was cut off.
  const size_t line = files::read(journal).value().size();
  store::set("gems", 51);
  store::flush();
  const std::string ballast = files::read(file).value(), changes = files::read(journal).value();
  for (size_t at = 1; at < line; ++at) {
    std::string flipped = changes, blanked = changes;
    // Flips one bit, a different one from byte to byte: at 9 it is bit 1, as 9 % 8 = 1.
    flipped[at] ^= 1 << at % 8;
    blanked.replace(at, 24, 24, '\0');
    for (const std::string& text : {flipped, blanked}) {
      files::write(file, ballast);
      files::write(journal, text);
      restart();
      // Either the emptying of due was read, or due is marked doubtful. The old GEMS01 must not
      // come back as if it were certain.
      EXPECT_TRUE(store::get("due", "").empty() || store::isDoubtful("due")) << text;
    }
  }
  files::write(file, ballast);
  files::write(journal, "\nZ2Vtcw== i52 .");  // as it was written without a checksum
  restart();
  EXPECT_EQ(store::get("gems", 0), 52);
  EXPECT_FALSE(store::isDoubtful("due"));
}

TEST_F(Store, AppendsOnlyTheChangesWhenItIsLarge) {
  store::set("ballast", std::string(100000, 'x'));
  store::set("old", 1);
  store::flush();
  const auto whole = files::read(file);
  store::set("gems", -20);
  store::set("sound", true);
  // The line break and the full stop look like the end of a change in the file, and must not be
  // taken for one.
  store::set("a name", "two\nlines .");
  store::remove("old");
  store::flush();
  {
    store::Together together;
    store::set("paid", 5);
    // The other thread flushes while paid is set and the group is still open. Paid and lives have
    // to be saved all the same, 5 + 3 = 8.
    std::thread([] {
      store::set("lives", 3);
      store::flush();
    }).join();
  }
  store::set("gems", 12345);
  store::flush();
  EXPECT_EQ(files::read(file), whole);

  const std::string changes = files::read(file + ".changes").value();
  // Four bytes less spoil only the change to 12345, so gems goes back to -20. After the restart
  // the changes have been taken over and their file is gone.
  files::write(file + ".changes", changes.substr(0, changes.size() - 4));  // the last flush was cut off
  restart();
  EXPECT_EQ(store::get("gems", 0), -20);
  EXPECT_TRUE(store::get("sound", false));
  EXPECT_EQ(store::get("a name", ""), "two\nlines .");
  EXPECT_FALSE(store::has("old"));
  EXPECT_EQ(store::get("paid", 0) + store::get("lives", 0), 8);
  EXPECT_FALSE(files::exists(file + ".changes"));
}

TEST_F(Store, FilesThatVanishWhileItRunsAreWrittenWhole) {
  const std::string changes = file + ".changes";
  store::set("ballast", std::string(100000, 'x'));
  for (const std::vector<std::string>& gone : {std::vector{file}, {changes}, {file, changes}}) {
    // Two flushes, so that both files exist before any is removed; the assertion below insists on
    // it. From then on the values in memory are the only complete copy.
    store::set("gems", 1);
    store::flush();
    store::set("gems", 500);
    store::flush();
    for (const std::string& one : gone) ASSERT_TRUE(files::exists(one) && files::remove(one));
    store::set("lives", 4);
    store::flush();
    store::set("lives", 3);
    store::flush();
    restart();
    EXPECT_EQ(store::get("gems", 0), 500);
    EXPECT_EQ(store::get("lives", 0), 3);
    EXPECT_EQ(store::get("ballast", "").size(), 100000u);
  }
}

TEST_F(Store, KeepsChangesThatCannotBeAppendedForTheNextFlush) {
  if (!NoDescriptors::possible) GTEST_SKIP();
  store::set("ballast", std::string(100000, 'x'));
  store::flush();
  store::set("gems", 500);
  {
    NoDescriptors none;
    EXPECT_FALSE(store::flush());
  }
  EXPECT_EQ(folder.log.size(), 1u);
  EXPECT_TRUE(store::isFailing());
  // Nothing has been set since the failure, so this flush succeeds with the change that was kept
  // back.
  EXPECT_TRUE(store::flush());
  EXPECT_FALSE(store::isFailing());
  restart();
  EXPECT_EQ(store::get("gems", 0), 500);
}

TEST_F(Store, LeavesAloneWhatItCannotReadJustNow) {
  if (!NoDescriptors::possible) GTEST_SKIP();
  store::set("gems", 500);
  store::flush();
  restart();
  {
    NoDescriptors none;
    // The file is read at the first get(), not when the store is opened, so the failure happens
    // here. From then on the store must not write over a file that it has not read, and the 20
    // below never reaches it.
    EXPECT_EQ(store::get("gems", 0), 0);
  }
  store::set("gems", 20);
  store::flush();
  restart();
  EXPECT_EQ(store::get("gems", 0), 500);
}

// Two threads set values while a third flushes, until the process is killed: the file is always whole.
TEST_F(Store, IsWholeAfterAKill) {
  int ready[2];
  ASSERT_EQ(pipe(ready), 0);
  pid_t child = fork();
  if (child == 0) {
    // The child works on the parent's folder but must not add to a log that the test expects to be
    // empty.
    logTo(nullptr);
    auto count = [](const char* key) {
      for (int i = 1;; ++i) store::set(key, i);
    };
    std::thread(count, "a").detach();
    std::thread(count, "b").detach();
    store::set("flushed", "yes");
    for (int flushes = 0;;) {
      // Asked before the flush, so a flush is counted only if a already had a value that it could
      // save.
      const bool counting = store::get("a", 0) > 0;
      store::flush();
      // Tells the parent once, at the twentieth such flush, and goes on writing so that the kill
      // can fall anywhere. _exit() leaves without destroying the folder, which belongs to the
      // parent.
      if (counting && ++flushes == 20 && write(ready[1], "!", 1) != 1) _exit(1);
    }
  }
  char sign;
  ASSERT_EQ(read(ready[0], &sign, 1), 1);
  kill(child, SIGKILL);
  // Once the child has been waited for, nothing writes to the files any more, and the restart
  // reads their final state.
  waitpid(child, nullptr, 0);
  close(ready[0]);
  close(ready[1]);
  restart();
  EXPECT_EQ(store::get("flushed", "no"), "yes");
  EXPECT_GT(store::get("a", 0) + store::get("b", 0), 0);
  EXPECT_TRUE(folder.log.empty());
}
