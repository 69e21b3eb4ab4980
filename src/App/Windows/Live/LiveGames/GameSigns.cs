namespace Tesmira.Features;

/// <summary>A bar that a game shows all the time, in the layer of its cut scenes because it makes way for them.</summary>
public interface IGameBar;

/// <summary>The texts, pictures and buttons that a game shows over its stage, for whatever has to leave them free.</summary>
public static class GameSigns
{
    /// <summary>Boxes in render pixels. A backdrop of the whole window isn't a sign, nor is a shadow or a gift's banner.</summary>
    public static List<Rect> Find()
    {
        var signs = new List<Rect>();
        foreach (var drawn in DrawnGraphic.FindAll(IsSign))
            if (!IsBackdrop(drawn.Area))
                signs.Add(drawn.Area);
        // What stands on a card is left out: it would only make the search for free space longer.
        return signs.FindAll(one => !IsOnCard(one, signs));
    }

    private static bool IsOnCard(Rect one, List<Rect> signs)
    {
        foreach (var card in signs)
            if (card != one && card.Contains(one.Min) && card.Contains(one.Max))
                return true;
        return false;
    }

    private static bool IsSign(SceneObject graphic) =>
        IsOfGame(graphic) && graphic.Name != "Shadow" && graphic.GetAbove<GiftHighlightUiToolKitLayerView>() == null;

    /// <summary>Cut scenes don't count: they are soon over.</summary>
    private static bool IsOfGame(SceneObject graphic) =>
        graphic.UiLayerOf() is UiLayer.Game or UiLayer.GameMenu || graphic.GetAbove<IGameBar>() != null;

    /// <summary>The sheet with a game's rules is high, too, but leaves the sides free.</summary>
    private static bool IsBackdrop(Rect area) => area.Height >= App.Screen.Height / 2 && area.Width >= App.Screen.Width * 0.95f;
}
