namespace Tesmira.Features;

/// <summary>Whether the host has opened the view for a talk among several.</summary>
public sealed class VosselService(AppDataHolder appDataHolder)
{
    public bool IsActive => VosselLaunchOption.MatchType(appDataHolder.LaunchOption);
}
