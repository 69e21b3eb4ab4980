using System.Diagnostics;

namespace Tesmira.Desktop;

/// <summary>Opens pages outside the program. Only web pages: an address may come from anywhere.</summary>
internal static class Browser
{
    /// <summary>A program that is driven by a journey leaves the developer's browser alone.</summary>
    public static bool IsOff { get; set; }

    public static void Open(string address)
    {
        if (!WebAddress.TryRead(address, out var uri))
        {
            App.Log.Warning($"This is no web page, so it is not opened: {address}");
            return;
        }
        if (IsOff)
            return;
        try
        {
            Process.Start(new ProcessStartInfo(uri.AbsoluteUri) { UseShellExecute = true })?.Dispose();
        }
        catch (Exception error) when (error is System.ComponentModel.Win32Exception or PlatformNotSupportedException)
        {
            App.Log.Warning($"No browser opens {uri.AbsoluteUri}: {error.Message}");
        }
    }
}
