namespace Tesmira.Features;

public static class ScrollUtil
{
    /// <summary>Scrolls a horizontal list to centre the item, as far as the list's ends allow.</summary>
    public static void FocusHorizontal(SceneObject? item, ScrollView scroll)
    {
        if (item == null || !item.ActiveInScene)
            return;
        App.Ui.LayoutNow();
        var area = item.Rect.OnScreen();
        var content = scroll.Content.Rect.OnScreen();
        var window = scroll.Owner.Rect.OnScreen();
        if (content.Width <= window.Width)
            return;
        var fraction = (area.X + area.Width / 2 - content.X - window.Width / 2) / (content.Width - window.Width);
        scroll.KillTweens();
        Tween
            .Value(scroll.Fraction.X, Math.Clamp(fraction, 0, 1), 0.2f, x => scroll.Fraction = scroll.Fraction with { X = x })
            .With(Ease.OutCubic)
            .BoundTo(scroll);
    }
}
