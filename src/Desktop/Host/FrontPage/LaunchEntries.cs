/*
 * Supplies front page tiles that launch the view directly with a fixed option. Each read of the
 * list builds new entries, and nothing launches until an entry's action runs.
 */
namespace Tesmira.Desktop;

/// <summary>The launch options that need no choice of the user first. Those that do are offered by the screen on which one chooses.</summary>
internal sealed class LaunchEntries : HostHandler
{
    /// <summary>
    /// The order numbers share one scale with the tiles of other handlers: the one from GachaList
    /// has 79 and so falls between 71 and 85 here. Tutorial at 86 stays below FirstDeveloperOrder,
    /// while 90 and 91 reach it, so a new tile for users needs a number under 90.
    /// </summary>
    public override IEnumerable<FrontPageEntry> Entries =>
        [
            Launch("Closet", "Icons/coathanger_fill", Label.HomeCloset, 10, WindowType.Closet),
            Launch("Room", "Icons/sofa_fill", Label.HomeRoom, 20, WindowType.Room),
            Launch("DirectRandomCollabLive", "Icons/group_fill", Label.HostEntryCollab, 30, WindowType.Live),
            Launch("AvatarCamera", "Icons/camera_2_fill", Label.HomeCamera, 40, WindowType.AvatarCamera),
            Launch("PhotoShoot", "Icons/pic_fill", Label.HostEntryPortrait, 51, WindowType.Photography),
            Launch("AvatarStamp", "Icons/emoji_fill", Label.HostEntryStamps, 60, WindowType.AvatarStamp),
            Launch("MiniAvatar", "Icons/face_fill", Label.HostEntryMiniAvatar, 61, WindowType.MiniAvatar),
            Launch("ClusterExporter", "Icons/share_forward_fill", Label.HostEntryExport, 70, WindowType.Exporter),
            Launch("FormSubmission", "Icons/edit_2_fill", Label.HostEntryForms, 71, WindowType.FormSubmissionList),
            Launch("SignUp", "Icons/user_add_fill", Label.HostEntrySignUp, 85, WindowType.SignUp),
            Launch("Tutorial", "Icons/question_fill", Label.HostEntryTutorial, 86, WindowType.Closet),
            Launch("AssetDownloadAll", "Icons/download_2_fill", Label.HostEntryDownloadAll, 90, WindowType.Download),
            Launch("AssetClearCache", "Icons/delete_2_fill", Label.HostEntryClearCache, 91, WindowType.Download),
        ];

    /// <summary>
    /// The option becomes both the tile's name and the argument of the launch, so renaming it also
    /// changes the name by which journeys tap the tile.
    /// </summary>
    private static FrontPageEntry Launch(string option, string icon, string label, int order, WindowType window) =>
        new(option, icon, label, order, () => Host.Launch(option), window);
}
