namespace Tesmira.Features;

/// <summary>Whether a new user is choosing a first avatar.</summary>
public sealed class SignUpService(AppDataHolder appDataHolder)
{
    public bool IsSignUp => SignUpLaunchOption.MatchType(appDataHolder.LaunchOption);

    /// <summary>Whether the user has changed the chosen avatar in the closet.</summary>
    public bool IsCustomized { get; set; }
}
