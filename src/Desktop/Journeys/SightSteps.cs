namespace Tesmira.Desktop;

/// <summary>Journey steps that check what a user sees, or wait for it.</summary>
internal static class SightSteps
{
    /// <summary>Like "see", for an element that appears only after a long load or a cut scene.</summary>
    [Step("see-within")]
    public static Task SeeWithin(Journey journey, string name, float seconds) => journey.UntilAsync(() => AppDriver.FindVisible(name), seconds);

    [Step("see")]
    public static async Task See(Journey journey, string name)
    {
        await journey.UntilAsync(() => AppDriver.FindVisible(name));
        await AppDriver.SettleAsync(name);
    }

    [Step("gone")]
    public static Task Gone(Journey journey, string name) =>
        journey.UntilAsync(() => AppDriver.Shows(name) ? throw new InvalidOperationException($"'{name}' is still there.") : true);

    /// <summary>Fails if the element shows at any moment within this time.</summary>
    [Step("stays-gone")]
    public static async Task StaysGone(string name, float seconds)
    {
        var end = App.Time.Now + seconds;
        while (App.Time.Now < end)
        {
            if (AppDriver.Shows(name))
                throw new InvalidOperationException($"'{name}' has come.");
            await App.Frame.Next();
        }
    }

    /// <summary>Holds when the element, or one below it, shows the text somewhere.</summary>
    [Step("text")]
    public static Task Text(Journey journey, string name, string text) =>
        journey.UntilAsync(() =>
        {
            var element = AppDriver.FindVisible(name);
            string[] shown =
            [
                .. element.GetAllBelow<TextGraphic>().Select(graphic => graphic.Text),
                .. element.GetAllBelow<LabelElement>().Select(label => label.Text),
            ];
            return shown.Any(part => part.Contains(text, StringComparison.Ordinal))
                ? true
                : throw new InvalidOperationException($"'{name}' shows \"{string.Join("\", \"", shown)}\".");
        });

    [Step("wait")]
    public static Task Wait(float seconds) => App.Frame.Delay(seconds, clock: Clock.Unscaled);

    [Step("picture")]
    public static Task Picture(Journey journey, string file) => journey.SavePictureAsync(file);
}
