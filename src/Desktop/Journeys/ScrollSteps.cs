namespace Tesmira.Desktop;

internal static class ScrollSteps
{
    /// <summary>Scrolls the list around the element until the element is as near the list's middle as possible.</summary>
    [Step("scroll-to")]
    public static async Task ScrollTo(Journey journey, string name)
    {
        // A list that was just refilled holds its old rows until the frame ends, so the first try may miss.
        await ScrollOnceAsync(journey, name);
        await ScrollOnceAsync(journey, name);
    }

    private static async Task ScrollOnceAsync(Journey journey, string name)
    {
        var element = await journey.UntilAsync(() =>
            App.Scene.GetAll<ScrollView>()
                .Select(list => list.Content.SelfAndBelow().FirstOrDefault(below => below.Name == name && below.ActiveInScene))
                .FirstOrDefault(found => found != null)
            ?? throw new InvalidOperationException($"No list holds '{name}'.")
        );
        App.Ui.LayoutNow();
        var list = element.GetAbove<ScrollView>()!;
        var fraction = list.Fraction;
        var middle = Middle(list.Owner);
        list.Fraction = fraction with { Y = 0 };
        var start = Middle(element);
        list.Fraction = fraction with { Y = 1 };
        var distance = Middle(element) - start;
        list.Fraction = distance == 0 ? fraction : fraction with { Y = Math.Clamp((middle - start) / distance, 0, 1) };
        await App.Frame.Next();
    }

    private static float Middle(SceneObject element) => element.Rect.ToScreen(element.Rect.Area.Center).Y;
}
