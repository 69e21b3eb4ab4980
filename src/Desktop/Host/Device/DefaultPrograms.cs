using System.Diagnostics;

namespace Tesmira.Desktop;

/// <summary>Opens web pages and folders in the programs that the user's system has for them.</summary>
internal static class DefaultPrograms
{
    /// <summary>A busy computer needs more than ten seconds to find out that it has no such program.</summary>
    private static readonly TimeSpan OpenTimeout = TimeSpan.FromSeconds(60);

    /// <summary>Set while a journey drives the program, so that no windows open on the developer's desktop.</summary>
    public static bool AreOff { get; set; }

    /// <summary>Shows the user a folder, or says where it is if there is no file manager.</summary>
    public static async Task ShowFolderAsync(string folder)
    {
        HostApp.Current.ShowToast(Localizer.GetString(Label.HostOpeningFolder));
        if (await TryOpenAsync(folder))
            return;
        HostApp.Current.ShowToast("");
        HostApp.Current.ShowNotice(Localizer.GetString(Label.HostFolderIsHere), folder);
    }

    /// <summary>Returns false if no program opens it.</summary>
    public static async Task<bool> TryOpenAsync(string target)
    {
        if (AreOff)
            return false;
        try
        {
            using var opener = Process.Start(new ProcessStartInfo(target) { UseShellExecute = true });
            return opener is null || await HasOpenedAsync(opener);
        }
        catch (Exception error) when (error is System.ComponentModel.Win32Exception or PlatformNotSupportedException)
        {
            // The error names the target, and the address of a web page may hold a secret.
            App.Log.Warning("The system has no program for web pages or folders.");
            return false;
        }
    }

    /// <summary>On Linux the opener, such as xdg-open, soon fails if there is no program. Otherwise it may run as long as that program does.</summary>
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
