using Tesmira.Avatars;

namespace Tesmira.Desktop;

/// <summary>Journey steps about what avatars wear.</summary>
internal static class ClosetSteps
{
    /// <summary>Waits until any avatar on stage, the user's or another, wears a part whose name begins with the given text.</summary>
    [Step("wears")]
    public static Task Wears(Journey journey, string part) =>
        journey.UntilAsync(() =>
            App.Scene.GetAll<CharacterView>().Any(avatar => avatar.Owner.FindDeep(name => name.StartsWith(part, StringComparison.Ordinal)) != null)
                ? true
                : throw new InvalidOperationException($"Nobody wears {part}.")
        );

    /// <summary>Waits until this circle of the colour bar is the chosen one.</summary>
    [Step("chosen-color")]
    public static Task ChosenColor(Journey journey, string name) =>
        journey.UntilAsync(() => Find(name).Selected ? true : throw new InvalidOperationException($"'{name}' isn't chosen."));

    /// <summary>Two circles of colours look alike.</summary>
    [Step("same-color")]
    public static Task SameColor(Journey journey, string one, string other) =>
        journey.UntilAsync(() =>
            HexOf(one) == HexOf(other) ? true : throw new InvalidOperationException($"'{one}' is {HexOf(one)}, '{other}' {HexOf(other)}.")
        );

    /// <summary>Opens a category of the closet by tapping along its strip of icons.</summary>
    [Step("category")]
    public static async Task Category(Journey journey, string category)
    {
        await journey.UntilAsync(() => AppDriver.FindVisible("Categories"));
        var tabs = App.Scene.Get<TabController>()!;
        var requested = Enum.Parse<PartsSetCategory>(category);
        var status = MainInstaller.View.Resolve<ClosetStatus>();
        var targetIndex = tabs.GetScreenIndex(requested) is >= 0 and var page
            ? page
            : throw new InvalidOperationException($"The closet has no {category}.");
        var index = tabs.GetScreenIndex(status.DisplayedCategory.Value);
        while (index != targetIndex)
        {
            // Icons that are more than two away may lie outside the visible strip.
            index += Math.Clamp(targetIndex - index, -2, 2);
            await TouchSteps.Tap(journey, $"{tabs.GetScreenCategory(index)}Icon");
        }
    }

    private static string HexOf(string circle) => ColorUtil.ToHex(Find(circle).Shown);

    private static ColorSelectionCircleView Find(string circle) => AppDriver.FindVisible(circle).Require<ColorSelectionCircleView>();
}
