# Installs a release by hand, from the folder of an install that the client has prepared:
#   powershell -ExecutionPolicy Bypass -File install.ps1 -PlanFile plan.json
# It waits until the client has ended, replaces its files and brings them back when one can't be replaced.
param([Parameter(Mandatory = $true)][string]$PlanFile, [switch]$NoLaunch)

$ErrorActionPreference = 'Stop'
$Executable = 'Tovik Workshop.exe'

function Assert-Ordinary([string]$Path) {
  if ((Get-Item -LiteralPath $Path -Force).Attributes -band [IO.FileAttributes]::ReparsePoint) {
    throw '安装路径包含目录链接。'
  }
}

# Every folder from the root down to the file's own, made when it is missing.
function Open-Folder([string]$Root, [string]$Name) {
  $folder = $Root
  Assert-Ordinary $folder
  foreach ($part in $Name.Split('/') | Select-Object -SkipLast 1) {
    $folder = Join-Path $folder $part
    if (-not (Test-Path -LiteralPath $folder)) { New-Item -ItemType Directory -Path $folder | Out-Null }
    Assert-Ordinary $folder
  }
}

function Get-Digest([string]$Path) {
  (Get-FileHash -LiteralPath $Path -Algorithm SHA256).Hash.ToLowerInvariant()
}

function Write-Record([string]$Path, $Value) {
  $next = "$Path.next"
  [IO.File]::WriteAllText($next, ($Value | ConvertTo-Json -Depth 5), (New-Object Text.UTF8Encoding $false))
  Move-Whole $next $Path
}

function Move-Whole([string]$From, [string]$To) {
  if (Test-Path -LiteralPath $To) { [IO.File]::Replace($From, $To, [NullString]::Value) }
  else { [IO.File]::Move($From, $To) }
}

# Puts a copy in the file's place, whole or not at all. The file may be shared with another client, so it is never
# written into.
function Copy-Whole([string]$From, [string]$To, [string]$Digest, [string]$Name) {
  $next = "$To.tovik-next"
  try {
    for ($attempt = 1; ; $attempt++) {
      try {
        Copy-Item -LiteralPath $From -Destination $next -Force
        if ((Get-Digest $next) -ne $Digest) { break }
        Move-Whole $next $To
        return
      }
      catch {
        if ($attempt -ge 20) { throw }
        Start-Sleep -Milliseconds 250
      }
    }
    throw "替换文件校验失败：$Name"
  }
  finally { Remove-Item -LiteralPath $next -Force -ErrorAction SilentlyContinue }
}

$PlanFile = [IO.Path]::GetFullPath($PlanFile)
Assert-Ordinary $PlanFile
$plan = [IO.File]::ReadAllText($PlanFile) | ConvertFrom-Json
$changed = New-Object Collections.Generic.List[object]
try {
  if ($plan.schema -ne 1 -or [IO.Path]::GetFileName($plan.targetExecutable) -ne $Executable) { throw '安装计划无效。' }
  $source = [IO.Path]::GetFullPath($plan.source)
  $target = [IO.Path]::GetFullPath($plan.targetRoot)
  if ($source -eq $target -or [IO.Path]::GetDirectoryName($plan.targetExecutable) -ne $target) {
    throw '不能覆盖更新助手正在使用的目录。'
  }
  $files = @($plan.files.PSObject.Properties)
  foreach ($file in $files) {
    $name = $file.Name
    if ($name.StartsWith('/') -or $name -match '[\\:]' -or $name.Split('/') -contains '.' -or $name.Split('/') -contains '..') {
      throw '安装相对路径无效。'
    }
    Open-Folder $source $name
    $staged = Join-Path $source $name
    if (-not (Test-Path -LiteralPath $staged -PathType Leaf)) { throw "更新文件校验失败：$name" }
    Assert-Ordinary $staged
    if ((Get-Item -LiteralPath $staged -Force).Length -ne $file.Value.bytes -or (Get-Digest $staged) -ne $file.Value.sha256) {
      throw "更新文件校验失败：$name"
    }
  }
  Write-Record $plan.status @{ phase = 'waiting_exit'; version = $plan.version; revision = $plan.revision }

  if (-not $NoLaunch) {
    $client = Get-Process -Id $plan.pid -ErrorAction SilentlyContinue
    if ($client -and -not $client.WaitForExit(180000)) { throw '旧客户端尚未退出，未替换任何文件。' }
  }

  New-Item -ItemType Directory -Path $plan.backup -Force | Out-Null
  foreach ($file in $files) {
    $name = $file.Name
    Open-Folder $target $name
    $installed = Join-Path $target $name
    $kept = Join-Path $plan.backup $name
    $existed = Test-Path -LiteralPath $installed
    if ($existed) {
      Assert-Ordinary $installed
      Open-Folder $plan.backup $name
      Copy-Whole $installed $kept (Get-Digest $installed) $name
    }
    $changed.Add(@{ Installed = $installed; Kept = $kept; Existed = $existed; Name = $name })
    Copy-Whole (Join-Path $source $name) $installed $file.Value.sha256 $name
  }
  Write-Record $plan.result @{
    installed = $true
    version = $plan.version
    revision = $plan.revision
    executable = $plan.targetExecutable
    shortcutTargetUnchanged = $true
  }
}
catch {
  $failure = $_.Exception.Message
  for ($at = $changed.Count - 1; $at -ge 0; $at--) {
    $file = $changed[$at]
    if ($file.Existed) { Copy-Whole $file.Kept $file.Installed (Get-Digest $file.Kept) $file.Name }
    elseif (Test-Path -LiteralPath $file.Installed) { Remove-Item -LiteralPath $file.Installed -Force }
  }
  Write-Record $plan.result @{ installed = $false; error = $failure; rolledBack = $true }
  if (-not $NoLaunch -and (Test-Path -LiteralPath $plan.targetExecutable)) {
    Start-Process -FilePath $plan.targetExecutable -WorkingDirectory $plan.targetRoot
  }
  throw
}
if (-not $NoLaunch) { Start-Process -FilePath $plan.targetExecutable -WorkingDirectory $plan.targetRoot }
