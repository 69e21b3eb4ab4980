namespace Tesmira.Features;

/// <summary>The content that the program needs from its servers.</summary>
public static class DownloadInstaller
{
    public static void Install(Container container) => container.Bind<DownloadService>().Single();
}
