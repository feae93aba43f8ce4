#!/usr/bin/env bash
# The library shows its 157 exports, its two entries, and the engine's exit and counters; nothing else.
set -euo pipefail
names=$(nm --dynamic --defined-only --format=just-symbols "$1" | LC_ALL=C sort)
diff <(grep -c ^Java_com_zuvio_glimmertrove_ <<<"$names") <(echo 157)
diff <(grep -v ^Java_com_zuvio_glimmertrove_ <<<"$names" | xargs) \
  <(echo JNI_OnLoad apic2j apic2jb currentIdCount glimmertrove_main resettimer stbcnt t_megastart)
