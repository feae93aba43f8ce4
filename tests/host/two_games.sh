#!/usr/bin/env bash
# A second game leaves the folder of a running one alone, and can have it once that one is killed.
set -euo pipefail
game=$1 folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
play() { "$game" --data "$folder" --script - 2>&1; }

coproc first { exec "$game" --data "$folder" --script - --log; }
echo 'set gems 500' >&"${first[1]}"
until grep -qs 500 "$folder"/settings.plist*; do sleep 0.1; done

if answer=$(play <<<'set gems 7'); then echo 'The second game has played.'; exit 1; fi
grep 'in use' <<<"$answer"

kill "$first_PID"
wait || true
play <<<'stored gems 500'
