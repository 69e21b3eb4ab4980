/*
 * Goes from the live through the game's menus to the settings by pressing buttons by name, and
 * measures the drawn picture there. The low-load case repeats this path and then clicks the first
 * button in the low-load row.
 */
using Tesmira.Desktop;

namespace Benchmarks;

/// <summary>The settings in front of the blurred harbour.</summary>
public class FishingSettings : OnAir
{
    public override bool Draws => true;

    public override void SetUp()
    {
        base.SetUp();
        foreach (var button in (string[])["ExtraButton", "LiveGameButton", "PlayGame20", "MainMenuButton", "ButtonSetting"])
            Finish(FishingTrip.Press(button));
        Finish(App.Frame.Until(() => AppDriver.Shows("LowLoadRow")));
        Finish(App.Frame.Delay(1));
    }
}

/// <summary>The same in low-load mode, which must cost less.</summary>
public sealed class FishingSettingsLowLoad : FishingSettings
{
    public override void SetUp()
    {
        base.SetUp();
        App.Scene.Find("LowLoadRow")!.GetAllBelow<Button>().First().Click();
        // Measuring starts only once the blur is really off.
        Finish(App.Frame.Until(() => !App.Scene.Get<Tesmira.Core.MobilePostEffect>()!.GetTargetPostEffect("Bokeh")!.Active));
    }
}
