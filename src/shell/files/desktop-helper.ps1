# Does for the client what its browser can't: the tray icon, hiding and raising the window, the system's own dialogs.
# It also holds up the end of the user's session until the client has saved.
# It reads one JSON object a line, answers in the same way, and ends with its input.
param([int] $Browser)
$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
Add-Type -Namespace Tovik -Name Window -MemberDefinition @'
[DllImport("user32.dll")] public static extern IntPtr GetWindow(IntPtr window, uint relation);
[DllImport("user32.dll")] public static extern bool PostMessage(IntPtr window, uint message, IntPtr w, IntPtr l);
[DllImport("user32.dll")] public static extern bool ShowWindow(IntPtr window, int command);
[DllImport("user32.dll")] public static extern bool SetForegroundWindow(IntPtr window);
[DllImport("kernel32.dll")] public static extern bool SetStdHandle(int which, IntPtr handle);
[DllImport("kernel32.dll")] public static extern bool SetProcessShutdownParameters(uint level, uint flags);
'@
[Windows.Forms.Application]::EnableVisualStyles()
# A program started without a window has its first one hidden by the system, so that one is not a dialog.
$first = New-Object Windows.Forms.Form -Property @{ ShowInTaskbar = $false; Opacity = 0 }
$first.Show()
$first.Close()
$utf8 = New-Object Text.UTF8Encoding $false
$reader = New-Object IO.StreamReader ([Console]::OpenStandardInput()), $utf8
# What a dialog loads, such as other programs' menus, looks at the standard input and would wait with the reader.
[void] [Tovik.Window]::SetStdHandle(-10, [IntPtr]::Zero)
$writer = New-Object IO.StreamWriter ([Console]::OpenStandardOutput()), $utf8
$writer.AutoFlush = $true
$script:window = [IntPtr]::Zero
$script:icon = $null

function Send($message) { $writer.WriteLine((ConvertTo-Json $message -Compress)) }

function Set-Menu($items) {
  $menu = New-Object Windows.Forms.ContextMenuStrip
  for ($place = 0; $place -lt $items.Count; $place++) {
    if ($items[$place] -is [string]) { [void] $menu.Items.Add((New-Object Windows.Forms.ToolStripSeparator)); continue }
    $entry = New-Object Windows.Forms.ToolStripMenuItem $items[$place].label
    $entry.Checked = [bool] $items[$place].checked
    $entry.Tag = $place
    $entry.add_Click({ param($sender) Send @{ choose = $sender.Tag } })
    [void] $menu.Items.Add($entry)
  }
  $script:icon.ContextMenuStrip = $menu
}

# An owner above all windows, so that a dialog doesn't open behind the client.
function Get-Answer($dialog) {
  $owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true; ShowInTaskbar = $false }
  $script:owner = $owner
  try { return $dialog.ShowDialog($owner) -eq 'OK' } finally { $script:owner = $null; $owner.Dispose() }
}

function Invoke-Request($request) {
  switch ($request.do) {
    'tray' {
      $picture = New-Object Drawing.Bitmap ([string] $request.icon)
      $script:icon = New-Object Windows.Forms.NotifyIcon
      $script:icon.Icon = [Drawing.Icon]::FromHandle($picture.GetHicon())
      $script:icon.add_MouseClick({ param($sender, $click) if ($click.Button -eq 'Left') { Send @{ click = $true } } })
      $script:icon.Visible = $true
      return $true
    }
    'tooltip' { $text = [string] $request.text; $script:icon.Text = $text.Substring(0, [Math]::Min(63, $text.Length)) }
    'menu' { Set-Menu @($request.items) }
    'untray' { $script:icon.Dispose(); $script:icon = $null }
    'hide' {
      $found = (Get-Process -Id $Browser).MainWindowHandle
      if ($found -eq [IntPtr]::Zero) { throw 'no window' }
      $script:window = $found
      return [Tovik.Window]::ShowWindow($found, 0)
    }
    'show' {
      [void] [Tovik.Window]::ShowWindow($script:window, 5)
      return [Tovik.Window]::SetForegroundWindow($script:window)
    }
    'raise' { return [Tovik.Window]::SetForegroundWindow((Get-Process -Id $Browser).MainWindowHandle) }
    'message' {
      $owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true; ShowInTaskbar = $false }
      [void] [Windows.Forms.MessageBox]::Show($owner, [string] $request.text, [string] $request.title)
      $owner.Dispose()
    }
    'folder' {
      $dialog = New-Object Windows.Forms.FolderBrowserDialog
      $dialog.Description = [string] $request.title
      $dialog.SelectedPath = [string] $request.start
      if (Get-Answer $dialog) { return $dialog.SelectedPath }
    }
    'file' {
      $dialog = New-Object Windows.Forms.OpenFileDialog
      $dialog.Title = [string] $request.title
      $dialog.InitialDirectory = [string] $request.start
      if ($request.filter) { $dialog.Filter = [string] $request.filter }
      if (Get-Answer $dialog) { return $dialog.FileName }
    }
    # Requests are read on while a dialog is open: this closes it as the user would.
    'dismiss' {
      if ($script:owner) {
        $dialog = [Tovik.Window]::GetWindow($script:owner.Handle, 6) # what its owner has opened
        [void] [Tovik.Window]::PostMessage($dialog, 0x10, [IntPtr]::Zero, [IntPtr]::Zero)
      }
    }
  }
}

# Programs hear of the session's end one after another: this one first, since the browser holds what isn't saved. The
# next one hears of it when the handler returns, which the system waits for during some five seconds.
[void] [Tovik.Window]::SetProcessShutdownParameters(0x3FF, 0)
$listener = New-Object Windows.Forms.Form -Property @{ ShowInTaskbar = $false }
$listener.add_FormClosing({
    param($sender, $closing)
    if ($closing.CloseReason -ne 'WindowsShutDown') { return }
    Send @{ ending = $true }
    $limit = [DateTime]::UtcNow.AddSeconds(5)
    while ([DateTime]::UtcNow -lt $limit) {
      if (-not $script:line.Wait(50)) { continue }
      $text = $script:line.Result
      if ($null -eq $text) { return }
      $script:line = $reader.ReadLineAsync()
      if ((ConvertFrom-Json $text).do -eq 'saved') { return }
    }
  })
[void] $listener.Handle # a window that is never shown hears of it too

$line = $reader.ReadLineAsync()
$timer = New-Object Windows.Forms.Timer -Property @{ Interval = 100 }
$timer.add_Tick({
    while ($script:line.IsCompleted) {
      $text = $script:line.Result
      if ($null -eq $text) { [Windows.Forms.Application]::Exit(); return }
      $script:line = $reader.ReadLineAsync()
      $request = ConvertFrom-Json $text
      try { Send @{ id = $request.id; answer = (Invoke-Request $request) } }
      catch { Send @{ id = $request.id; failure = [string] $_ } }
    }
  })
$timer.Start()
[Windows.Forms.Application]::Run()
if ($script:icon) { $script:icon.Dispose() }
