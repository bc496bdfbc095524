# Installs the practice agent as "agy", in the way in which the real program is installed.
Write-Output "正在安装 Antigravity CLI（练习引擎）…"
New-Item -ItemType Directory -Force $env:TOVIK_PRACTICE_BIN | Out-Null
Set-Content -Encoding Default "$env:TOVIK_PRACTICE_BIN\agy.cmd" "@node ""$env:TOVIK_PRACTICE_AGENT"" %*"
Write-Output "已安装到 $env:TOVIK_PRACTICE_BIN"
