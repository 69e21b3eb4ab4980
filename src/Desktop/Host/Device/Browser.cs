using System.Diagnostics;

namespace Tesmira.Desktop;

/// <summary>Opens web pages in the user's browser, and nothing but web pages, since an address may come from anybody.</summary>
internal static class Browser
{
    private static readonly TimeSpan OpenTimeout = TimeSpan.FromSeconds(10);

    /// <summary>Set while a journey drives the program, so that no pages open in the developer's browser.</summary>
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
        // The browser may take seconds, and stand behind this window.
        HostApp.Current.ShowToast(Localizer.GetString(Label.HostOpeningBrowser));
        OpenAsync(uri.AbsoluteUri).Forget();
    }

    private static async Task OpenAsync(string address)
    {
        try
        {
            using var opener = Process.Start(new ProcessStartInfo(address) { UseShellExecute = true });
            if (opener is null || await HasOpenedAsync(opener))
                return;
        }
        catch (Exception error) when (error is System.ComponentModel.Win32Exception or PlatformNotSupportedException)
        {
            App.Log.Warning($"No browser opens {address}: {error.Message}");
        }
        // The address isn't shown: it may be long, or hold a secret that viewers must not see.
        App.Input.Clipboard = address;
        HostApp.Current.ShowToast(Localizer.GetString(Label.HostNoBrowser));
    }

    /// <summary>On Linux the opener, such as xdg-open, soon fails if there is no browser. Otherwise it may run as long as the browser does.</summary>
    private static async Task<bool> HasOpenedAsync(Process opener)
    {
        if (!OperatingSystem.IsLinux())
            return true;
        try
        {
            await opener.WaitForExitAsync().WaitAsync(OpenTimeout);
            return opener.ExitCode == 0;
        }
        catch (TimeoutException)
        {
            return true;
        }
    }
}
