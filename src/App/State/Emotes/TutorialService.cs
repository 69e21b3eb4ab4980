namespace Tesmira.Features;

/// <summary>Whether a new user is being led through the program for the first time.</summary>
public sealed class TutorialService(AppDataHolder appDataHolder)
{
    public bool IsTutorialPhase1 => TutorialLaunchOption.MatchType(appDataHolder.LaunchOption);

    /// <summary>The new user has left the closet for the first photo.</summary>
    public bool IsPhasePhotography { get; set; }
}
