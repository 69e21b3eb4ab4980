using SkiaSharp;

namespace Engine;

/// <summary>Clips a picture to the part that its fill amount shows.</summary>
internal static class FillClip
{
    public static void Apply(SKCanvas canvas, SKRect place, FillFrom from, float amount)
    {
        if (from == FillFrom.Around)
        {
            using var piece = PieceOf(place, amount);
            canvas.ClipPath(piece, antialias: true);
            return;
        }
        var width = place.Width * amount;
        var height = place.Height * amount;
        switch (from)
        {
            case FillFrom.Left:
                place.Right = place.Left + width;
                break;
            case FillFrom.Right:
                place.Left = place.Right - width;
                break;
            case FillFrom.Top:
                place.Bottom = place.Top + height;
                break;
            default:
                place.Top = place.Bottom - height;
                break;
        }
        canvas.ClipRect(place, antialias: true);
    }

    /// <summary>A pie slice that is large enough for the corners too.</summary>
    private static SKPath PieceOf(SKRect place, float amount)
    {
        var radius = place.Width + place.Height;
        var circle = new SKRect(place.MidX - radius, place.MidY - radius, place.MidX + radius, place.MidY + radius);
        using var path = new SKPathBuilder();
        path.MoveTo(place.MidX, place.MidY);
        path.ArcTo(circle, -90, 360 * amount, forceMoveTo: false);
        path.Close();
        return path.Detach();
    }
}
