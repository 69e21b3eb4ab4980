using SkiaSharp;

namespace Tesmira.Content;

/// <summary>What is painted on a piece of cloth, in the inks of a mask.</summary>
internal abstract record Print
{
    /// <summary>
    /// Drawn in metres over the T-pose, once seen from the front and once from behind (then the second argument is true),
    /// where x still points to the character's left. Creases are drawn likewise, black where the cloth lies in shadow.
    /// </summary>
    internal sealed record OnBody(Action<SKCanvas, bool> Draw, Action<SKCanvas, bool>? Creases = null) : Print;

    /// <summary>A small image for a piece that has texture coordinates of its own.</summary>
    internal sealed record Swatch(int Width, int Height, Action<SKCanvas> Draw) : Print;
}
