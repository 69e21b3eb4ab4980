namespace Tesmira.Features;

/// <summary>The kinds of window. Each opens only when its feature has registered it.</summary>
public enum WindowType
{
    None,
    Download,
    Loading,
    Avatar,
    Home,
    Live,
    LivePrepare,
    Closet,
    Settings,
    Photography,
    Maintenance,
    LiveList,
    Exporter,
    AvatarCamera,
    FormSubmissionList,
    FormSubmission,
    Vossel,
    AvatarStamp,
    MiniAvatar,
    ProfileAvatar,
    SignUp,
    FurnitureGacha,
    Room,
}
