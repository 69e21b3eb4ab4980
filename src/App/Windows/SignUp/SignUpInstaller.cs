/*
 * Binds what signing up needs and registers its window with the "SignUp" entry point. The
 * presenter factory is resolved during Install, so it must be bound before.
 */
namespace Tesmira.Features;

/// <summary>A new user's first avatar and name.</summary>
public static class SignUpInstaller
{
    public static void Install(Container container)
    {
        container.Bind<SignUpRepository>().Transient();
        // Single because it carries the selected preset and the look between its users.
        // NewAvatarLook can be transient, since it remembers its choice here.
        container.Bind<SignUpService>().Single();
        container.Bind<NewAvatarLook>().Transient();
        container.Bind<IAvatarStateHolder>().To<SignUpAvatarStateHolder>().Transient();
        container
            .Resolve<AbstractPresenterFactory>()
            .Register(
                new(WindowType.SignUp, "Tesmira/Prefabs/SignUp/SignUpWindow")
                {
                    ScreenName = static () => "SignUp",
                    KeepsScreenOn = true,
                    EntryPoints =
                    [
                        new("SignUp")
                        {
                            Open = static (router, window) => router.ResetToAfterAvatar(window),
                            Tile = new("Icons/user_add_fill", Label.HostEntrySignUp, Order: 11),
                        },
                    ],
                }
            );
    }
}
