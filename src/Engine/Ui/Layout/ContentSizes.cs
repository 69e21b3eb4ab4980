namespace Engine;

/// <summary>How large elements want to be, along one axis. Heights are measured once the widths are settled.</summary>
internal static class ContentSizes
{
    /// <summary>The size that a layout group gives to an element whose size it controls.</summary>
    public static float Preferred(SceneObject element, int axis)
    {
        if (element.Get<LayoutItem>() is { Running: true } item && (axis == 0 ? item.PreferredWidth : item.PreferredHeight) is >= 0 and var wanted)
            return wanted;
        return Content(element, axis);
    }

    /// <summary>The size of an element whose group does not control it: its own, or that of its content if it has none.</summary>
    public static float OwnOrContent(SceneObject element, int axis)
    {
        var own = element.Rect.OwnSize[axis];
        var fits = element.Get<SizeToContent>() is { } fit && fit.Fits(axis);
        return own > 0 && !fits ? own : Content(element, axis);
    }

    public static float Content(SceneObject element, int axis)
    {
        if (element.Get<LayoutGroup>() is { Running: true } group)
            return group.ContentSize(axis);
        if (element.Get<TextGraphic>() is { } text)
            return TextSize(text, axis);
        if (element.Get<Element>() is { } styled)
            return FlowLayout.Measure(styled, new(float.PositiveInfinity), axis == 0 ? null : element.Rect.Area.Width)[axis];
        var own = element.Rect.OwnSize[axis];
        return own <= 0 && element.Get<Image>() is { } image && image.Sprite != null
            ? image.Sprite.Area.Size[axis] * TexturePainter.UnitOf(image.Sprite)
            : own;
    }

    public static bool IsText(SceneObject element) => element.Get<TextGraphic>() is not null;

    private static float TextSize(TextGraphic text, int axis)
    {
        var width = axis == 0 || !text.Wrap ? float.PositiveInfinity : text.Owner.Rect.Area.Width;
        return text.LayoutOf(text.Text, width).BoxSize[axis];
    }
}
