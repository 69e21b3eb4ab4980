using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// Packs the prints of a part's cloth pieces into one texture, so that the whole part needs a single material. The
/// texture's upper left corner stays plain, for everything without a print.
/// </summary>
internal sealed class ClothMask
{
    private const float PixelsPerMetre = 1400;
    private const float ChestPrintMetres = .15f;
    private const int Gap = 4;
    private const int Width = 1024;

    private readonly List<(Mesh Piece, SKRectI Area, Action<SKCanvas> Draw, Action<SKCanvas>? Creases)> _areas = [];
    private int _x = Gap * 2;
    private int _y;
    private int _shelf = Gap * 2;

    /// <summary>Whether anything is printed at all.</summary>
    public bool IsNeeded => _areas.Count > 0;

    /// <summary>Scale and shift that put a square picture on the middle of the first piece's front; known after <see cref="Finish"/>.</summary>
    public Vector4 ChestPlace { get; private set; }

    /// <summary>
    /// Gives the piece its place and its texture coordinates. A body print is cut along the side seam, because front and
    /// back lie in different places of the texture; so one piece can become two.
    /// </summary>
    public IReadOnlyList<Mesh> Add(Mesh piece)
    {
        switch (piece.Print)
        {
            case Print.Swatch swatch:
                var area = Reserve(swatch.Width, swatch.Height);
                _areas.Add((piece, area, swatch.Draw, null));
                return [piece];
            case Print.OnBody print:
                var (back, front) = piece.Cut(p => p.Z - BodyShape.ArmDepth);
                return [AddSide(front, print, false), AddSide(back, print, true)];
            default:
                return [piece.Each(vertex => vertex with { Uv = default })];
        }
    }

    /// <summary>
    /// Makes the textures, and moves the coordinates into them: the mask, and the creases if there are any. Call it once, when all
    /// pieces are in.
    /// </summary>
    public (byte[] Mask, byte[]? Creases) Finish()
    {
        var height = (_y + _shelf + Gap + 3) / 4 * 4;
        foreach (var (piece, area, _, _) in _areas)
            piece.Each(vertex =>
                vertex with
                {
                    Uv = new((area.Left + vertex.Uv.X * area.Width) / Width, (area.Top + vertex.Uv.Y * area.Height) / height),
                }
            );
        var front = _areas[0].Area;
        var side = ChestPrintMetres * PixelsPerMetre;
        ChestPlace = new(Width / side, height / side, .5f - (float)front.MidX / Width, (float)front.MidY / height - .5f);
        var mask = Paint(Width, height, Ink.MaskColor(1), _areas.Select(area => (area.Area, (Action<SKCanvas>?)area.Draw)));
        var creases = _areas.Any(area => area.Creases != null)
            ? Paint(Width / 2, height / 2, SKColors.White, _areas.Select(area => (area.Area, area.Creases)))
            : null;
        return (mask, creases);
    }

    private static byte[] Paint(int width, int height, SKColor background, IEnumerable<(SKRectI Area, Action<SKCanvas>? Draw)> areas) =>
        Picture.Png(
            width,
            height,
            background,
            canvas =>
            {
                canvas.Scale((float)width / Width);
                foreach (var (area, draw) in areas)
                {
                    canvas.Save();
                    canvas.ClipRect(SKRect.Inflate(area, Gap / 2, Gap / 2));
                    canvas.Translate(area.Left, area.Top);
                    draw?.Invoke(canvas);
                    canvas.Restore();
                }
            }
        );

    private Mesh AddSide(Mesh side, Print.OnBody print, bool back)
    {
        if (side.Triangles == 0)
            return side;
        var low = side.Vertices.Aggregate(new Vector2(9), (least, vertex) => Vector2.Min(least, new(vertex.Position.X, vertex.Position.Y)));
        var high = side.Vertices.Aggregate(new Vector2(-9), (most, vertex) => Vector2.Max(most, new(vertex.Position.X, vertex.Position.Y)));
        var size = high - low;
        side.Each(vertex => vertex with { Uv = new((vertex.Position.X - low.X) / size.X, (high.Y - vertex.Position.Y) / size.Y) });
        var area = Reserve((int)(size.X * PixelsPerMetre), (int)(size.Y * PixelsPerMetre));
        _areas.Add((side, area, OnBody(print.Draw), print.Creases == null ? null : OnBody(print.Creases)));
        return side;

        Action<SKCanvas> OnBody(Action<SKCanvas, bool> draw) =>
            canvas =>
            {
                canvas.Scale(area.Width / size.X, -area.Height / size.Y);
                canvas.Translate(-low.X, -high.Y);
                draw(canvas, back);
            };
    }

    private SKRectI Reserve(int width, int height)
    {
        width = Math.Max(width, 2);
        height = Math.Max(height, 2);
        if (_x + width > Width)
        {
            _x = Gap;
            _y = _y + _shelf + Gap;
            _shelf = 0;
        }
        var area = SKRectI.Create(_x, _y + Gap / 2, width, height);
        _x += width + Gap;
        _shelf = Math.Max(_shelf, height + Gap);
        return area;
    }
}
