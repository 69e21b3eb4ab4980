/// <summary>Short ways to put an interface together. Positions count from the parent's lower left corner.</summary>
internal static class Elements
{
    /// <summary>A canvas over the screen, in which a unit is a pixel.</summary>
    public static SceneObject Canvas(string name = "Canvas", int order = 0)
    {
        var canvas = new SceneObject(name).Add<Canvas>();
        canvas.Order = order;
        return canvas.Owner;
    }

    public static SceneObject Box(string name, SceneObject parent, float x, float y, float width, float height)
    {
        var box = new SceneObject(name, parent);
        box.Rect.AnchorMin = Vector2.Zero;
        box.Rect.AnchorMax = Vector2.Zero;
        box.Rect.Pivot = Vector2.Zero;
        box.Rect.Position = new(x, y);
        box.Rect.SizeDelta = new(width, height);
        return box;
    }

    /// <summary>A box that takes touches.</summary>
    public static SceneObject Target(string name, SceneObject parent, float x, float y, float width, float height)
    {
        var target = Box(name, parent, x, y, width, height);
        target.Add<HitArea>();
        return target;
    }

    /// <summary>Counts the events of one kind that the element handles.</summary>
    public static Func<int> Count(SceneObject element, PointerAction action)
    {
        var count = 0;
        element.On(action).Subscribe(_ => count++);
        return () => count;
    }
}
