namespace Tesmira.Desktop;

/// <summary>Opens web pages in the user's browser, and nothing but web pages, since an address may come from anybody.</summary>
internal static class Browser
{
    public static void Open(string address)
    {
        if (!WebAddress.TryRead(address, out var uri))
        {
            App.Log.Warning($"This is no web page, so it is not opened: {address}");
            return;
        }
        if (!DefaultPrograms.AreOff)
            OpenAsync(uri.AbsoluteUri).Forget();
    }

    /// <summary>Returns false if there is no browser.</summary>
    public static Task<bool> TryOpenAsync(string address)
    {
        // The browser may take seconds, and stand behind this window.
        HostApp.Current.ShowToast(Localizer.GetString(Label.HostOpeningBrowser));
        return DefaultPrograms.TryOpenAsync(address);
    }

    private static async Task OpenAsync(string address)
    {
        if (await TryOpenAsync(address))
            return;
        // The address isn't shown: it may be long, or hold a secret that viewers must not see.
        App.Input.Clipboard = address;
        HostApp.Current.ShowToast(Localizer.GetString(Label.HostNoBrowser));
    }
}
