namespace Tesmira.Features;

/// <summary>The texts, pictures and buttons that a game shows over its stage, for whatever has to leave them free.</summary>
public static class GameSigns
{
    /// <summary>Boxes in render pixels. A backdrop of the whole window isn't a sign, nor is a shadow or a gift's banner.</summary>
    public static List<Rect> Find()
    {
        var signs = DrawnGraphic
            .FindAll()
            .Where(static drawn => drawn.Graphic.Owner.UiLayerOf() is UiLayer.Game or UiLayer.GameMenu && !IsBackdrop(drawn.Area))
            .Where(static drawn => drawn.Graphic.Owner.Name != "Shadow")
            .Where(static drawn => drawn.Graphic.Owner.GetAbove<GiftHighlightUiToolKitLayerView>() == null)
            .Select(static drawn => drawn.Area)
            .ToList();
        // What stands on a card is left out: it would only make the search for free space longer.
        return signs.FindAll(one => !signs.Exists(card => card != one && card.Contains(one.Min) && card.Contains(one.Max)));
    }

    /// <summary>The sheet with a game's rules is high, too, but leaves the sides free.</summary>
    private static bool IsBackdrop(Rect area) => area.Height >= App.Screen.Height / 2 && area.Width >= App.Screen.Width * 0.95f;
}
