using Tesmira.Avatars;

namespace Tesmira.Desktop;

/// <summary>Journey steps about what avatars wear.</summary>
internal static class ClosetSteps
{
    /// <summary>An avatar on stage, the user's or somebody else's, wears a part whose name begins like this.</summary>
    [Step("wears")]
    public static Task Wears(Journey journey, string part) =>
        journey.UntilAsync(() =>
            App.Scene.GetAll<CharacterView>().Any(avatar => avatar.Owner.FindDeep(name => name.StartsWith(part, StringComparison.Ordinal)) != null)
                ? true
                : throw new InvalidOperationException($"Nobody wears {part}.")
        );

    /// <summary>Goes along the closet's strip to a category, from icon to icon.</summary>
    [Step("category")]
    public static async Task Category(Journey journey, string category)
    {
        await journey.UntilAsync(() => AppDriver.FindVisible("Categories"));
        var tabs = App.Scene.Get<TabController>()!;
        var requested = Enum.Parse<PartsSetCategory>(category);
        var status = MainInstaller.View.Resolve<ClosetStatus>();
        var to = tabs.GetScreenIndex(requested) is >= 0 and var page ? page : throw new InvalidOperationException($"The closet has no {category}.");
        var at = tabs.GetScreenIndex(status.DisplayedCategory.Value);
        while (at != to)
        {
            // Icons that are further away than two may lie outside of the strip.
            at += Math.Clamp(to - at, -2, 2);
            await TouchSteps.Tap(journey, $"{tabs.GetScreenCategory(at)}Icon");
        }
    }
}
