using System.Globalization;

namespace Tesmira.Core;

/// <summary>Deletes all downloaded content, then returns to the host.</summary>
public static class AssetClearCacheLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "AssetClearCache";
}

/// <summary>Downloads all that there is, not only what the start needs.</summary>
public static class AssetDownloadAllLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "AssetDownloadAll";
}

public static class AvatarCameraLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "AvatarCamera";
}

public static class AvatarShopLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "AvatarShop";

    /// <summary>0 for what is missing.</summary>
    public static (long ShopGroupId, long ItemId) GetParams(LaunchOption option) =>
        (option.ParamDictionary.AsLong("ShopGroupId") ?? 0, option.ParamDictionary.AsLong("ItemId") ?? 0);
}

public static class AvatarStampLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "AvatarStamp";
}

/// <summary>Watches somebody else's live, with the avatars rendered by this program.</summary>
public static class ClientRenderingViewerLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "ClientRenderingViewer";

    /// <summary>0 for an option of another kind or an invalid id.</summary>
    public static int GetMediaId(LaunchOption option) =>
        MatchType(option) && option.ParamDictionary.AsLong("MediaId") is >= int.MinValue and <= int.MaxValue and var id ? (int)id : 0;
}

public static class ClosetLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "Closet";
}

public static class ClusterExporterLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "ClusterExporter";
}

/// <summary>Goes live at once, with a game.</summary>
public static class DirectPlayLiveGameLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "DirectPlayLiveGame";
}

/// <summary>Goes live at once, with whoever wants to be a guest.</summary>
public static class DirectRandomCollabLiveLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "DirectRandomCollabLive";
}

/// <summary>Both ways to go live without the preparation.</summary>
public static class DirectStartLiveLaunchOptions
{
    public static bool MatchType(LaunchOption launchOption) =>
        DirectPlayLiveGameLaunchOption.MatchType(launchOption) || DirectRandomCollabLiveLaunchOption.MatchType(launchOption);

    /// <summary>Where in the host the user began the live; empty for other options.</summary>
    public static string GetLiveFromLabel(LaunchOption option) =>
        DirectPlayLiveGameLaunchOption.MatchType(option) ? "live_list_game"
        : DirectRandomCollabLiveLaunchOption.MatchType(option) ? "live_list_collab"
        : "";
}

public static class FormSubmissionLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "FormSubmission";
}

public static class FurnitureGachaLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "FurnitureGacha";

    public static long GetParamFurnitureGachaId(LaunchOption option) => option.ParamDictionary.AsLong("FurnitureGachaId") ?? 0;
}

public static class GachaLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "Gacha";

    /// <summary>The ids among the comma-separated words; null when there is no such text.</summary>
    public static int[]? GetIds(LaunchOption option) =>
        option.ParamDictionary.GetValueOrDefault("Ids") is string { Length: > 0 } text
            ?
            [
                .. text.Split(',')
                    .Where(word => int.TryParse(word, CultureInfo.InvariantCulture, out _))
                    .Select(word => int.Parse(word, CultureInfo.InvariantCulture)),
            ]
            : null;

    public static string? GetGroupId(LaunchOption option) =>
        option.ParamDictionary.GetValueOrDefault("GroupId") is string { Length: > 0 } text ? text : null;
}

public static class MiniAvatarLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "MiniAvatar";
}

public static class PhotoShootLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "PhotoShoot";
}

public static class ProfileAvatarLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "ProfileAvatar";

    public static string GetProfilePumloId(LaunchOption option) => Text(option, "PumloId");

    /// <summary>The host's screen that shows the profile; "MyProfile" for the user's own.</summary>
    public static string GetScreenName(LaunchOption option) => Text(option, "ScreenName");

    /// <summary>Whether somebody else's profile is to be shown.</summary>
    public static bool IsOtherProfileAvatar(AppDataHolder appDataHolder) =>
        MatchType(appDataHolder.LaunchOption) && GetProfilePumloId(appDataHolder.LaunchOption) != appDataHolder.PumloId;

    private static string Text(LaunchOption option, string key) =>
        Convert.ToString(option.ParamDictionary.GetValueOrDefault(key), CultureInfo.InvariantCulture) ?? "";
}

public static class RoomLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "Room";
}

public static class SettingsLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "Settings";

    /// <summary>Whether the user only wants to edit their profile.</summary>
    public static bool IsEditing(LaunchOption option) => MatchType(option) && option.ParamDictionary.GetValueOrDefault("IsEditing") is true;
}

public static class SignUpLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "SignUp";

    /// <summary>Whether somebody is here for the first time, and has no avatar to go back to.</summary>
    public static bool IsNewcomer(LaunchOption option) => MatchType(option) && option.ParamDictionary.GetValueOrDefault("IsNewcomer") is true;
}

/// <summary>Joins a talk.</summary>
public static class VosselLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "Vossel";

    public static string GetVosselId(LaunchOption option) =>
        MatchType(option) && option.ParamDictionary.GetValueOrDefault("VosselId") is string id ? id : "";
}

public static class TutorialLaunchOption
{
    public static bool MatchType(LaunchOption launchOption) => launchOption.Type == "Tutorial";
}
