namespace Tesmira.Features;

/// <summary>A new user's first avatar and name.</summary>
public static class SignUpInstaller
{
    public static void Install(Container container)
    {
        container.Bind<SignUpRepository>().Transient();
        container.Bind<SignUpService>().Single();
        container.Bind<IAvatarStateHolder>().To<SignUpAvatarStateHolder>().Transient();
        container.Resolve<AbstractPresenterFactory>().Register(WindowType.SignUp, "Tesmira/Prefabs/SignUp/SignUpWindow");
    }
}
