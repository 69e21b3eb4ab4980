using SkiaSharp;

namespace Engine;

/// <summary>The kinds of steps in which a canvas is painted. All but the first contain steps that follow them.</summary>
internal enum PaintAction
{
    Paint,

    /// <summary>Cuts off what lies outside the element.</summary>
    Clip,

    /// <summary>Cuts off what lies outside the shape of the graphic.</summary>
    ClipByGraphic,

    /// <summary>Blends the steps that it contains as one image.</summary>
    Fade,
}

/// <summary>One step, with all that decides how it looks: two equal steps show the same.</summary>
/// <param name="Action">What to do.</param>
/// <param name="Graphic">The graphic that it paints or clips by, if any.</param>
/// <param name="Transform">From the element's upper left corner, with y growing downwards, to pixels.</param>
/// <param name="Size">Of the element, in canvas units.</param>
/// <param name="Alpha">To blend with.</param>
/// <param name="Version">Of the graphic, and of the masks and groups around it.</param>
internal record struct PaintStep(PaintAction Action, Graphic? Graphic, Matrix3x2 Transform, Vector2 Size, float Alpha, int Version)
{
    /// <summary>Version of the texture that it shows, which may change while the graphic does not.</summary>
    public int TextureVersion { get; set; }

    /// <summary>For a clip: the height over which its top fades.</summary>
    public float SoftTop { get; init; }

    /// <summary>The pixels that it may touch, or those of all steps that it contains.</summary>
    public SKRect PaintBounds { get; set; }

    /// <summary>The index of the first step after those that it contains.</summary>
    public int End { get; set; }

    /// <summary>Whether its rectangle covers every pixel of the area. Always false for a rotated one.</summary>
    public readonly bool Fills(SKRect area)
    {
        // Edges match those of the window only approximately: sizes in canvas units are seldom whole pixels.
        const float tolerance = 0.05f;
        if (Transform.M12 != 0 || Transform.M21 != 0)
            return false;
        var first = Vector2.Transform(Vector2.Zero, Transform);
        var second = Vector2.Transform(Size, Transform);
        var min = Vector2.Min(first, second) - new Vector2(tolerance);
        var max = Vector2.Max(first, second) + new Vector2(tolerance);
        return min.X <= area.Left && min.Y <= area.Top && max.X >= area.Right && max.Y >= area.Bottom;
    }
}

/// <summary>Where a graphic stood in the list of its canvas; kept by the graphic, so that no search is needed.</summary>
internal record struct PaintListEntry(PaintList? List, int Pass, int Index);
