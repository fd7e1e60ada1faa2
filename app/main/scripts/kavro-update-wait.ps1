# Stays on the screen while the installer replaces the application, and closes when the new version has started.
param([string] $Executable, [string] $Text)

Add-Type -AssemblyName System.Windows.Forms
Add-Type -AssemblyName System.Drawing
[Windows.Forms.Application]::EnableVisualStyles()

$window = New-Object Windows.Forms.Form
$window.Text = 'Kavro POS'
$window.FormBorderStyle = 'None'
$window.StartPosition = 'CenterScreen'
$window.ClientSize = New-Object Drawing.Size 420, 140
$window.BackColor = [Drawing.Color]::White
$window.TopMost = $true

$label = New-Object Windows.Forms.Label
$label.Dock = 'Fill'
$label.TextAlign = 'MiddleCenter'
$label.Font = New-Object Drawing.Font 'Segoe UI', 11
$label.Text = $Text
$window.Controls.Add($label)

$bar = New-Object Windows.Forms.ProgressBar
$bar.Dock = 'Bottom'
$bar.Height = 6
$bar.Style = 'Marquee'
$window.Controls.Add($bar)

$name = [IO.Path]::GetFileNameWithoutExtension($Executable)
$opened = Get-Date
$script:oldVersionHasQuit = $false

$timer = New-Object Windows.Forms.Timer
$timer.Interval = 1000
$timer.Add_Tick({
    $running = $null -ne (Get-Process -Name $name -ErrorAction SilentlyContinue)
    if (-not $running) { $script:oldVersionHasQuit = $true }
    $newVersionRuns = $running -and $script:oldVersionHasQuit
    if ($newVersionRuns -or ((Get-Date) - $opened).TotalMinutes -ge 5) { $window.Close() }
})
$timer.Start()

# This process starts hidden, and Windows hides its first window with it: the second showing counts.
$window.Show()
$window.Hide()
$window.Show()
[Windows.Forms.Application]::Run($window)
