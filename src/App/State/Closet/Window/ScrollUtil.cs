namespace Tesmira.Features;

public static class ScrollUtil
{
    /// <summary>Scrolls a horizontal list to centre the item, as far as the list's ends allow.</summary>
    public static void FocusHorizontal(SceneObject? item, ScrollView scroll)
    {
        if (item == null || !item.ActiveInScene)
            return;
        App.Ui.LayoutNow();
        scroll.ScrollTo(item.Rect.OnScreen().Center.X);
    }

    /// <summary>Leaves the list where it is while the item is in view, as after a click: the next click may go to the same place.</summary>
    public static void RevealHorizontal(SceneObject item, ScrollView scroll)
    {
        var place = item.Rect.OnScreen();
        var window = scroll.Owner.Rect.OnScreen();
        // Something of the next item has to be seen, too.
        if (place.Min.X - place.Width / 2 < window.Min.X || place.Max.X + place.Width / 2 > window.Max.X)
            FocusHorizontal(item, scroll);
    }

    /// <summary>Scrolls a horizontal list on by most of what it shows, or back.</summary>
    public static void TurnHorizontal(ScrollView scroll, bool forward)
    {
        const float part = 0.8f;
        var window = scroll.Owner.Rect.OnScreen();
        scroll.ScrollTo(window.Center.X + (forward ? part : -part) * window.Width);
    }

    /// <param name="scroll">The list.</param>
    /// <param name="x">What will be in the middle, in render pixels.</param>
    private static void ScrollTo(this ScrollView scroll, float x)
    {
        var content = scroll.Content.Rect.OnScreen();
        var window = scroll.Owner.Rect.OnScreen();
        if (content.Width <= window.Width)
            return;
        var fraction = (x - content.X - window.Width / 2) / (content.Width - window.Width);
        scroll.KillTweens();
        Tween
            .Value(scroll.Fraction.X, Math.Clamp(fraction, 0, 1), 0.2f, at => scroll.Fraction = scroll.Fraction with { X = at })
            .With(Ease.OutCubic)
            .BoundTo(scroll);
    }
}
