# Opens the cash drawer behind a serial port: with the kick command, or with a pulse on the DTR or RTS line.
param([string] $Port, [string] $Method)

$ErrorActionPreference = 'Stop'
try { [Console]::OutputEncoding = [Text.Encoding]::UTF8 } catch { }

try {
    $serial = New-Object IO.Ports.SerialPort $Port, 9600, 'None', 8, 'One'
    $serial.WriteTimeout = 3000
    try {
        $serial.Open()
        switch ($Method) {
            'dtr' {
                $serial.DtrEnable = $true
                Start-Sleep -Milliseconds 200
                $serial.DtrEnable = $false
            }
            'rts' {
                $serial.RtsEnable = $true
                Start-Sleep -Milliseconds 200
                $serial.RtsEnable = $false
            }
            'bytes' {
                [byte[]] $kick = 0x1B, 0x70, 0x00, 0x19, 0xFA
                $serial.Write($kick, 0, $kick.Length)
                Start-Sleep -Milliseconds 100
            }
        }
    }
    finally { $serial.Close() }
}
catch {
    [Console]::Error.WriteLine($_.Exception.GetBaseException().Message)
    exit 1
}
