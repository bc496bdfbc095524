# Installs the practice agent as "agy", in the way in which the real program is installed.
set -e
echo "正在安装 Antigravity CLI（练习引擎）…"
mkdir -p "$TOVIK_PRACTICE_BIN"
printf '#!/bin/sh\nexec node "%s" "$@"\n' "$TOVIK_PRACTICE_AGENT" > "$TOVIK_PRACTICE_BIN/agy"
chmod +x "$TOVIK_PRACTICE_BIN/agy"
echo "已安装到 $TOVIK_PRACTICE_BIN"
