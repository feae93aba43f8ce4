#!/usr/bin/env bash
# The keep rules name each class that Java's side of an export has, or that the game looks up.
set -euo pipefail
export LC_ALL=C
cd "$1"
exported=$(grep -rhoE '(EXPORT\([^,]+, |[GS]ETTER\()[A-Za-z0-9]+' exports/*.cpp | grep -oE '[A-Za-z0-9]+$')
looked_up=$(grep -hoE '^constexpr Home homes.*|^ +\{"[A-Za-z0-9]+", ("get|nullptr)|RecordType type\(env, "[A-Za-z0-9]+' \
  platform/java.cpp exports/records.cpp | grep -oE '"[A-Za-z0-9]+' | tr -d '"' | grep -v ^get)
diff <(printf '%s\n' $exported $looked_up | sort -u) <(grep -oP '^-keep class com\.zuvio\.glimmertrove\.\K\w+' exports/keep.pro)
