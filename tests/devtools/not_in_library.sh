#!/usr/bin/env bash
# The phone's library ($1) has no function and no text of the tools. The desktop program ($2) shows that the search works.
set -euo pipefail
traces() {
  { nm --demangle "$1"; strings --data "$1"; } |
    grep -oE 'switchOnDevTools\(|LevelEditor::|PopupTesting::|MapLayer::(init|callback)DeveloperMenu|edit l1 pump|Gems \+=100' |
    sort -u || true
}
diff <(traces "$2" | wc -l) <(echo 7)
diff <(traces "$1") /dev/null
