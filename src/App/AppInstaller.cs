namespace Tesmira.Features;

/// <summary>
/// The app's features in the order in which they are installed, for the program and for tests alike. Lists that several features
/// fill keep this order.
/// </summary>
public static class AppInstaller
{
    public static void Install(Container container)
    {
        CoreInstaller.Install(container);
        NavigationInstaller.Install(container);
        DownloadInstaller.Install(container);
        AvatarsInstaller.Install(container);
        WardrobeInstaller.Install(container);
        StageInstaller.Install(container);
        TrackingInstaller.Install(container);
        CaptureInstaller.Install(container);
        ExporterInstaller.Install(container);
        EmotesInstaller.Install(container);
        SignUpInstaller.Install(container);
        LiveInstaller.Install(container);
        MultiGameInstaller.Install(container);
        GiftsInstaller.Install(container);
        FormsInstaller.Install(container);
        ClosetInstaller.Install(container);
        GachaInstaller.Install(container);
        RoomsInstaller.Install(container);
        TalkInstaller.Install(container);
        HomeInstaller.Install(container);
        SettingsInstaller.Install(container);
    }
}
