namespace Tesmira.Features;

/// <summary>A new user's first avatar and name.</summary>
public static class SignUpInstaller
{
    public static void Install(Container container) => container.Bind<SignUpService>().Single();
}
