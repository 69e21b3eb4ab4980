namespace Tesmira.Desktop;

/// <summary>Journey steps for fingers and keys.</summary>
internal static class TouchSteps
{
    private const int MaxTaps = 10;
    private const int MaxTabs = 50;

    /// <summary>
    /// Waits as a user would, until the element is there, enabled, and has stopped moving and fading. If it still moves away
    /// under the finger, for example because a response arrives just then, the user taps again.
    /// </summary>
    [Step("tap")]
    public static async Task Tap(Journey journey, string name)
    {
        for (var tap = 0; tap < MaxTaps; tap++)
        {
            do
            {
                await journey.UntilAsync(() => AppDriver.FindTouchable(name));
            } while (!await AppDriver.SettleAsync(name));
            if (await TryTapAsync(name))
                return;
        }
        throw new InvalidOperationException($"'{name}' moves, goes or is disabled whenever a finger comes down on it.");
    }

    [Step("tap")]
    public static Task Tap(float x, float y) => AppDriver.TapAsync(Journey.PointAt(x, y));

    /// <summary>An impatient user: the second tap follows at once, on whatever is at that point then.</summary>
    [Step("double-tap")]
    public static async Task DoubleTap(Journey journey, string name)
    {
        await SightSteps.See(journey, name);
        var rect = (await journey.UntilAsync(() => AppDriver.FindTouchable(name))).Rect;
        var point = rect.ToScreen(rect.Area.Center);
        await AppDriver.TapAsync(point);
        await AppDriver.TapAsync(point);
    }

    [Step("drag")]
    public static Task Drag(float x1, float y1, float x2, float y2, float seconds) =>
        AppDriver.DragAsync(Journey.PointAt(x1, y1), Journey.PointAt(x2, y2), seconds);

    [Step("drag")]
    public static async Task Drag(Journey journey, string name, float x, float y, float seconds)
    {
        await SightSteps.See(journey, name);
        await AppDriver.DragAsync(AppDriver.FindVisible(name).Rect.OnScreen().Center, Journey.PointAt(x, y), seconds);
    }

    /// <summary>A finger comes down and stays there, until "let-go".</summary>
    [Step("hold")]
    public static Task Hold(float x, float y) => AppDriver.HoldAsync(Journey.PointAt(x, y));

    [Step("move")]
    public static Task Move(float x, float y, float seconds) => AppDriver.MoveAsync(Journey.PointAt(x, y), seconds);

    [Step("let-go")]
    public static Task LetGo() => AppDriver.LetGoAsync();

    [Step("pinch")]
    public static Task Pinch(float x, float y, float from, float to, float seconds) =>
        AppDriver.PinchAsync(Journey.PointAt(x, y), Journey.Length(from), Journey.Length(to), seconds);

    [Step("type")]
    public static Task Type(string text) => AppDriver.TypeAsync(text);

    [Step("compose")]
    public static Task Compose(string text) => AppDriver.ComposeAsync(text);

    [Step("key")]
    public static Task Press(string keys) =>
        AppDriver.PressAsync(
            Array.ConvertAll(
                keys.Split('+'),
                static key => Enum.TryParse<Key>(key, out var known) ? known : throw new FormatException($"There is no key {key}.")
            )
        );

    [Step("key")]
    public static Task Press(string letter, float seconds) => AppDriver.PressAsync(Enum.Parse<Key>(letter), seconds);

    /// <summary>However many others come first.</summary>
    [Step("tab-to")]
    public static async Task TabTo(Journey journey, string name)
    {
        await SightSteps.See(journey, name);
        for (var tab = 0; tab < MaxTabs; tab++)
        {
            await AppDriver.PressAsync(Key.Tab);
            if (App.Ui.Focus != null && App.Ui.Focus.Name == name)
                return;
        }
        throw new InvalidOperationException($"The tab key doesn't stop at '{name}'.");
    }

    [Step("type-fast")]
    public static Task TypeFast(string letters) => AppDriver.PressOverlappingAsync(letters);

    private static async Task<bool> TryTapAsync(string name)
    {
        try
        {
            return await AppDriver.TapAsync(name);
        }
        catch (InvalidOperationException)
        {
            return false; // hidden since it was found
        }
    }
}
