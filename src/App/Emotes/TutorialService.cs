namespace Tesmira.Features;

/// <summary>Whether a new user is being led through the program for the first time.</summary>
public sealed class TutorialService(AppDataHolder appDataHolder)
{
    public bool IsTutorialPhase1 => TutorialLaunchOption.MatchType(appDataHolder.LaunchOption);
}
