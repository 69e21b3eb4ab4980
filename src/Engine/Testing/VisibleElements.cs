namespace Engine;

/// <summary>What a user sees: which elements show, and what lies over the others.</summary>
internal static class VisibleElements
{
    private const float MinOpacity = 0.05f;

    /// <summary>The front-most visible element of the name. If there is none, the exception says what hides it.</summary>
    /// <param name="touchable">Whether a touch on its middle must also reach it.</param>
    public static SceneObject Find(string name, bool touchable)
    {
        SceneObject? front = null;
        var hidden = $"No element named '{name}' is active.";
        foreach (var element in App.Scene.Names.All(name))
        {
            if (!element.ActiveInScene || !element.HasRect)
                continue;
            if (WhatHides(element, touchable) is { } reason)
                hidden = reason;
            else if (front is null || CanvasOrder.IsInFront(element, front))
                front = element;
        }
        return front ?? throw new InvalidOperationException(hidden);
    }

    /// <summary>Whether an element of the name shows, covered or not.</summary>
    public static bool Shows(string name) =>
        App
            .Scene.Names.All(name)
            .Any(element => element is { ActiveInScene: true, HasRect: true } && WhyInvisible(element, MiddleOf(element)) is null);

    /// <summary>What changes while an element of the name slides, grows or fades; null when none shows.</summary>
    public static (Vector2 Corner, float Opacity)? Appearance(string name)
    {
        var shown = App
            .Scene.Names.All(name)
            .LastOrDefault(element => element is { ActiveInScene: true, HasRect: true } && WhatHides(element, false) is null);
        return shown == null ? null : (shown.Rect.ToScreen(Vector2.One * 100), CanvasGroup.AlphaOf(shown));
    }

    public static Vector2 MiddleOf(SceneObject element) => element.Rect.ToScreen(element.Rect.Area.Center);

    private static string? WhyInvisible(SceneObject element, Vector2 middle)
    {
        if (CanvasOrder.SortingCanvasOf(element) is null)
            return $"'{element.Name}' is on no canvas.";
        if (middle.X < 0 || middle.Y < 0 || middle.X > App.Screen.Width || middle.Y > App.Screen.Height)
            return $"The middle of '{element.Name}' is outside the picture, at {middle}.";
        if (CanvasGroup.AlphaOf(element) < MinOpacity)
            return $"'{element.Name}' is transparent.";
        return MaskAround(element, middle) is { } mask ? $"'{element.Name}' is cut off by '{mask.Name}'." : null;
    }

    private static string? WhatHides(SceneObject element, bool touchable)
    {
        var middle = MiddleOf(element);
        if (WhyInvisible(element, middle) is { } reason)
            return reason;
        var hits = new List<SceneObject>();
        App.Ui.Hit(middle, hits);
        if (hits.Count == 0)
            return touchable ? $"Nothing takes touches where '{element.Name}' is, at {middle}." : null;
        if (hits[0].IsBelow(element) || element.IsBelow(hits[0]))
            return null;
        return touchable || CanvasOrder.IsInFront(hits[0], element) ? $"'{hits[0].Name}' lies over '{element.Name}'." : null;
    }

    private static SceneObject? MaskAround(SceneObject element, Vector2 point)
    {
        for (var above = element.Parent; above is { HasRect: true }; above = above.Parent)
            if (above.Get<Mask>() is { Running: true } && !above.Rect.Area.Contains(above.Rect.FromScreen(point)))
                return above;
        return null;
    }
}
