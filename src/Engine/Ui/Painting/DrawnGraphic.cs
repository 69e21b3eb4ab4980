namespace Engine;

/// <summary>A graphic that is drawn over the picture, as a user sees it in this frame.</summary>
/// <param name="Area">What it covers of the screen, without the parts that masks cut off.</param>
/// <param name="IsCut">Whether masks cut off parts of it.</param>
public sealed record DrawnGraphic(Graphic Graphic, Rect Area, bool IsCut)
{
    private const float Rounding = 1;

    private const float MinOpacity = 0.05f;

    /// <summary>What is drawn less strongly lets the user read what lies behind.</summary>
    private const float HidingOpacity = 0.4f;

    private const float FullOpacity = 0.9f;

    /// <summary>The text that it shows, or an empty one.</summary>
    public string Text =>
        Graphic switch
        {
            TextGraphic text => text.Text,
            LabelElement label => label.Text,
            _ => "",
        };

    /// <summary>Whether it hides what lies behind: a colour that lets little through, or a picture without holes.</summary>
    public bool Hides => Opacity > HidingOpacity && !HasHoles(Graphic);

    /// <summary>Whether it dims the whole window, so that what lies in front of it stands out.</summary>
    public bool IsVeil => Hides && Opacity < FullOpacity && HitTest.FillsScreen(Graphic.Owner);

    private float Opacity { get; init; }

    /// <summary>All that is drawn over the picture, in the order of the scene tree. What stands in the world belongs to the picture.</summary>
    /// <param name="isWanted">Asked first, since the rest takes longer. Null for all.</param>
    public static IReadOnlyList<DrawnGraphic> FindAll(Func<SceneObject, bool>? isWanted = null)
    {
        var all = new List<DrawnGraphic>();
        foreach (var graphic in App.Scene.GetAll<Graphic>())
            if (graphic.IsVisible && graphic.Owner.HasRect && isWanted?.Invoke(graphic.Owner) != false && Find(graphic) is { } drawn)
                all.Add(drawn);
        return all;
    }

    public bool IsInFrontOf(DrawnGraphic other) => CanvasOrder.IsInFront(Graphic.Owner, other.Graphic.Owner);

    /// <summary>What remains of an element's area on the screen.</summary>
    public static Rect CutByMasks(SceneObject element, Rect area)
    {
        var min = Vector2.Max(area.Min, Vector2.Zero);
        var max = Vector2.Min(area.Max, new Vector2(App.Screen.Width, App.Screen.Height));
        for (var above = element.Parent; above is { HasRect: true }; above = above.Parent)
            if (above.Get<Mask>() is { Running: true } || above.Get<ScrollElement>() is { Running: true })
            {
                var mask = above.Rect.OnScreen();
                min = Vector2.Max(min, mask.Min);
                max = Vector2.Min(max, mask.Max);
            }
        return new Rect(min.X, min.Y, max.X - min.X, max.Y - min.Y);
    }

    /// <summary>Null if it isn't drawn over the picture.</summary>
    private static DrawnGraphic? Find(Graphic graphic)
    {
        if (CanvasView.RootOf(graphic.Owner) is not { Running: true, Target: null, Place: not CanvasPlace.World })
            return null;
        var opacity = CanvasGroup.AlphaOf(graphic.Owner) * OpacityOf(graphic);
        if (opacity <= MinOpacity)
            return null;
        var whole = AreaOf(graphic);
        var area = CutByMasks(graphic.Owner, whole);
        return area is { Width: > Rounding, Height: > Rounding }
            ? new DrawnGraphic(graphic, area, (whole.Size - area.Size).Length() > Rounding) { Opacity = opacity }
            : null;
    }

    private static bool HasHoles(Graphic graphic) => graphic is Image { Sprite.Texture: ImageTexture { IsOpaque: false } };

    private static float OpacityOf(Graphic graphic)
    {
        if (graphic is not Element element)
            return graphic.Alpha * graphic.Color.A;
        var style = element.Resolved;
        var isFilled = style.BackgroundImage != null || element is LabelElement { Text.Length: > 0 };
        return graphic.Alpha * (isFilled ? 1 : style.Background?.A ?? 0);
    }

    private static Rect AreaOf(Graphic graphic)
    {
        var rect = graphic.Owner.Rect;
        if (graphic is not TextGraphic)
            return rect.OnScreen();
        var bounds = graphic.PaintBounds(rect.Area.Size);
        var upperLeft = new Vector2(rect.Area.X, rect.Area.Max.Y);
        return Between(
            rect.ToScreen(upperLeft + new Vector2(bounds.Left, -bounds.Top)),
            rect.ToScreen(upperLeft + new Vector2(bounds.Right, -bounds.Bottom))
        );
    }

    private static Rect Between(Vector2 first, Vector2 second)
    {
        var min = Vector2.Min(first, second);
        var size = Vector2.Abs(first - second);
        return new Rect(min.X, min.Y, size.X, size.Y);
    }
}
