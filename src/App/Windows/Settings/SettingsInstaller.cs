/*
 * Registers the settings window and its entry point with the presenter factory, which must be
 * bound beforehand.
 */
namespace Tesmira.Features;

/// <summary>The user's own profile.</summary>
public static class SettingsInstaller
{
    public static void Install(Container container) =>
        container
            .Resolve<AbstractPresenterFactory>()
            .Register(new(WindowType.Settings, "Tesmira/Prefabs/SettingsWindow") { EntryPoints = [new("Settings")] });
}
