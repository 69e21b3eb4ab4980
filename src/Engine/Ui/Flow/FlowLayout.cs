namespace Engine;

/// <summary>
/// Places styled elements: in rows or columns that grow, shrink and wrap, or floating over them. Only elements that changed,
/// and those that they move, are laid out again.
/// </summary>
internal static class FlowLayout
{
    /// <summary>Lays out a whole flow, which fills the rectangle around it.</summary>
    public static void Run(Element root)
    {
        var rect = root.Owner.Rect;
        var parent = root.Owner.Parent;
        if (parent != null && parent.HasRect)
        {
            rect.AnchorMin = Vector2.Zero;
            rect.AnchorMax = Vector2.One;
            rect.OffsetMin = Vector2.Zero;
            rect.OffsetMax = Vector2.Zero;
        }
        Arrange(root, rect.Area.Size);
    }

    /// <summary>How large the element wants to be.</summary>
    /// <param name="element">Whose size.</param>
    /// <param name="outer">The available space, margins included. Percentages refer to it.</param>
    /// <param name="width">Its width, when that is settled.</param>
    public static Vector2 Measure(Element element, Vector2 outer, float? width = null)
    {
        if (element.TryGetMeasured(outer, width, out var size))
            return size;
        var around = element.Resolved.Padding!.Value.SumOfSides();
        var margin = element.Resolved.Margin!.Value.SumOfSides();
        var x = width ?? element.Requested.Width.In(outer.X);
        var y = element.Requested.Height.In(outer.Y);
        if (x is null || y is null)
        {
            var inner = new Vector2(x ?? outer.X - margin.X, y ?? float.PositiveInfinity) - around;
            var content = (element.MeasureContent(inner) ?? FlowLines.Measure(element, inner, settled: x is not null)) + around;
            x ??= content.X;
            y ??= content.Y;
        }
        size = Vector2.Max(Vector2.Zero, new Vector2(x.Value, y.Value));
        element.StoreMeasured(outer, width, size);
        return size;
    }

    /// <summary>Places what is below an element of this size.</summary>
    public static void Arrange(Element element, Vector2 size)
    {
        if (!element.Stale && element.ArrangedSize == size)
            return;
        element.MarkArranged(size);
        FlowLines.Place(element, size - element.Resolved.Padding!.Value.SumOfSides(), size);
        foreach (var part in element.PartsOf(floating: true))
            Float(part, element.Resolved.Padding.Value, size);
    }

    /// <summary>Puts a part of the flow at this corner within the element above, shifted by its left, top, right or bottom if it has any.</summary>
    public static void PlaceInFlow(Element part, Vector2 corner, Vector2 size, Vector2 outer)
    {
        for (var axis = 0; axis < 2; axis++)
            corner[axis] += part.Requested.Near(axis).In(outer[axis]) ?? -part.Requested.Far(axis).In(outer[axis]) ?? 0;
        PlaceAndArrange(part, corner, size, outer);
    }

    private static void Float(Element part, Vector4 padding, Vector2 outer)
    {
        var margin = part.Resolved.Margin!.Value;
        var size = Vector2.Zero;
        var corner = Vector2.Zero;
        for (var axis = 0; axis < 2; axis++)
        {
            var near = part.Requested.Near(axis).In(outer[axis]);
            var far = part.Requested.Far(axis).In(outer[axis]);
            var between = outer[axis] - near - far - margin.SumOfSides()[axis];
            size[axis] = part.Requested.Size(axis).In(outer[axis]) ?? between ?? Measure(part, outer, axis == 0 ? null : size.X)[axis];
            corner[axis] =
                near is not null ? near.Value + margin[axis]
                : far is not null ? outer[axis] - far.Value - margin[axis + 2] - size[axis]
                : padding[axis] + margin[axis];
        }
        PlaceAndArrange(part, corner, size, outer);
    }

    private static void PlaceAndArrange(Element part, Vector2 corner, Vector2 size, Vector2 outer)
    {
        size = Vector2.Max(Vector2.Zero, size);
        part.SetPlace(new Rect(corner.X, corner.Y, size.X, size.Y), outer.Y);
        Arrange(part, size);
    }

    /// <summary>What the sides add to width and height.</summary>
    public static Vector2 SumOfSides(this Vector4 sides) => new(sides.X + sides.Z, sides.Y + sides.W);
}
