# Hands a file to an installed printer as it is. The first run on a computer builds the library that talks to
# the print spooler; later runs load it.
param([string] $Printer, [string] $Data, [string] $Library)

$ErrorActionPreference = 'Stop'
try { [Console]::OutputEncoding = [Text.Encoding]::UTF8 } catch { }

$source = @'
using System;
using System.ComponentModel;
using System.Runtime.InteropServices;

public static class KavroRawPrint
{
    [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
    private class Document { public string Name; public string OutputFile; public string DataType; }

    [DllImport("winspool.drv", EntryPoint = "OpenPrinterW", CharSet = CharSet.Unicode, SetLastError = true)]
    private static extern bool OpenPrinter(string name, out IntPtr printer, IntPtr defaults);

    [DllImport("winspool.drv", SetLastError = true)]
    private static extern bool ClosePrinter(IntPtr printer);

    [DllImport("winspool.drv", EntryPoint = "StartDocPrinterW", CharSet = CharSet.Unicode, SetLastError = true)]
    private static extern int StartDocPrinter(IntPtr printer, int level, [In] Document document);

    [DllImport("winspool.drv", SetLastError = true)]
    private static extern bool EndDocPrinter(IntPtr printer);

    [DllImport("winspool.drv", SetLastError = true)]
    private static extern bool StartPagePrinter(IntPtr printer);

    [DllImport("winspool.drv", SetLastError = true)]
    private static extern bool EndPagePrinter(IntPtr printer);

    [DllImport("winspool.drv", SetLastError = true)]
    private static extern bool WritePrinter(IntPtr printer, byte[] bytes, int count, out int written);

    public static void Send(string name, byte[] bytes)
    {
        IntPtr printer;
        if (!OpenPrinter(name, out printer, IntPtr.Zero)) throw new Win32Exception();
        try
        {
            Document document = new Document { Name = "Kavro", DataType = "RAW" };
            if (StartDocPrinter(printer, 1, document) == 0) throw new Win32Exception();
            try
            {
                if (!StartPagePrinter(printer)) throw new Win32Exception();
                int written;
                bool taken = WritePrinter(printer, bytes, bytes.Length, out written);
                int error = Marshal.GetLastWin32Error();
                EndPagePrinter(printer);
                if (!taken) throw new Win32Exception(error);
                if (written < bytes.Length) throw new InvalidOperationException("Fis eksik gonderildi");
            }
            finally { EndDocPrinter(printer); }
        }
        finally { ClosePrinter(printer); }
    }
}
'@

try {
    if (-not (Test-Path -LiteralPath $Library)) {
        # Built beside its place and moved there whole: a run that is stopped halfway must not leave half a library.
        $built = "$Library.$PID.dll"
        Add-Type -TypeDefinition $source -OutputAssembly $built
        Move-Item -LiteralPath $built -Destination $Library -Force
    }
    Add-Type -LiteralPath $Library
    [KavroRawPrint]::Send($Printer, [IO.File]::ReadAllBytes($Data))
}
catch {
    [Console]::Error.WriteLine($_.Exception.GetBaseException().Message)
    exit 1
}
