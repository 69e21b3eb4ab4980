namespace Tesmira.Features;

/// <summary>Whether a new user is choosing a first avatar.</summary>
public sealed class SignUpService(AppDataHolder appDataHolder)
{
    public bool IsSignUp => SignUpLaunchOption.MatchType(appDataHolder.LaunchOption);
}
