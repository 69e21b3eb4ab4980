/*
 * Turns pictures into square closet icons: Of reads a texture, the steps trim, resize, round,
 * outline or mask it, and ToTexture writes the result. A step builds its image from a function
 * that reads the previous image, mostly through the indexer, whose transparent outside spares
 * border checks. Colours stay multiplied by alpha from Of until ToTexture divides it out again, so
 * that filtering does not blend in the colours of transparent pixels.
 */
namespace Tesmira.Avatars;

/// <summary>An image that becomes an icon. Each step returns a new one. Rows count from below; colours are multiplied by their alpha.</summary>
public sealed class ClosetIconImage
{
    public const int IconSize = 256;

    /// <summary>Fainter pixels count as background.</summary>
    private const float FaintAlpha = 8 / 255f;
    /// <summary>
    /// How far the Lanczos kernel reaches to each side, in source pixels when enlarging and in
    /// result pixels when shrinking.
    /// </summary>
    private const int Lobes = 3;
    /// <summary>
    /// Added to the longer side before scaling, which leaves the content slightly smaller than its
    /// share of the icon.
    /// </summary>
    private const int SquareMargin = 3;

    private readonly Vector4[] _pixels;

    public ClosetIconImage(int width, int height, Func<int, int, Vector4> pixelAt)
    {
        Width = width;
        Height = height;
        _pixels = new Vector4[width * height];
        // Runs at once for the whole picture, so later steps read finished pixels. At width 4,
        // index 5 is x 1, y 1.
        for (var i = 0; i < _pixels.Length; i++)
            _pixels[i] = pixelAt(i % width, i / width);
    }

    public int Width { get; }
    public int Height { get; }

    /// <summary>Transparent outside.</summary>
    public Vector4 this[int x, int y] => (uint)x < Width && (uint)y < Height ? _pixels[y * Width + x] : default;

    public static ClosetIconImage Of(ImageTexture texture) =>
        new(
            texture.Width,
            texture.Height,
            (x, y) =>
            {
                var pixel = texture.Pixels.Slice((y * texture.Width + x) * 4, 4);
                // One 255 brings bytes to the range 0 to 1, the other does so for alpha. Red 200
                // at alpha 128 becomes about 0.39, and alpha itself 0.50.
                return new Vector4(pixel[0], pixel[1], pixel[2], 255) * (pixel[3] / (255f * 255));
            }
        );

    public static ClosetIconImage CombineBeside(ClosetIconImage left, ClosetIconImage right, int widthBetween)
    {
        var start = left.Width + widthBetween;
        var height = Math.Max(left.Height, right.Height);
        // Both pictures are centred vertically: at height 10, a left picture 4 high starts in row
        // 3. Where one picture has ended the indexer gives zero, so a sum is enough to join them.
        return new(
            start + right.Width,
            height,
            (x, y) => left[x, y - height / 2 + left.Height / 2] + right[x - start, y - height / 2 + right.Height / 2]
        );
    }

    /// <summary>Cuts off the transparent border.</summary>
    /// <exception cref="InvalidDataException">The picture shows nothing.</exception>
    public ClosetIconImage Trim()
    {
        // The bounds are inclusive, hence the + 1 in the size. An empty picture gives right -1,
        // which is below left.
        var (left, bottom, right, top) = ContentBounds();
        return right >= left
            ? new(right - left + 1, top - bottom + 1, (x, y) => this[left + x, bottom + y])
            : throw new InvalidDataException("The icon shows nothing.");
    }

    /// <summary>An icon with the content in its middle.</summary>
    /// <param name="scaleRatio">How much of the icon the content may fill.</param>
    /// <param name="cornerRadius">Of the content, in pixels of the icon.</param>
    public ClosetIconImage TrimAndResize(float scaleRatio, float cornerRadius = 0)
    {
        var content = Trim();
        // With a ratio of 0.5, content 125 pixels long gets 128 / (125 + 3) = 1 and keeps its
        // size.
        var scale = MathF.Round(IconSize * scaleRatio) / (Math.Max(content.Width, content.Height) + SquareMargin);
        // Corners are rounded after resizing, so that the radius counts icon pixels, and before
        // centring, so that it applies to the content and not to the icon's edge.
        return content.Resize(Scaled(content.Width), Scaled(content.Height)).RoundCorners(cornerRadius).CenterInIcon();

        // Very thin content keeps at least one pixel, since a side of 0 would divide by zero in
        // the resampling.
        int Scaled(int side) => Math.Max(1, (int)MathF.Round(side * scale));
    }

    /// <summary>An icon of a decal. A small picture keeps its size, and one with a margin of its own keeps that.</summary>
    public ClosetIconImage ResizeToIconForDecal(float scaleRatio)
    {
        var room = IconSize * scaleRatio;
        var (left, bottom, right, top) = ContentBounds();
        if (room > Width && room > Height)
            return CenterInIcon();
        var margin = (IconSize - (int)room) / 2;
        // Right and top are inclusive, so Width - right is one more than the empty columns, hence
        // "<" there and ">=" on the left. A ratio of 0.75 asks for 32 pixels on each side.
        var hasEnoughMargin = left >= margin && bottom >= margin && margin < Width - right && margin < Height - top;
        // Only a square picture may be resized whole; another would be distorted.
        return hasEnoughMargin && Width == Height ? Resize(IconSize, IconSize) : TrimAndResize(scaleRatio);
    }

    /// <summary>With a Lanczos filter.</summary>
    public ClosetIconImage Resize(int width, int height) => ResizeRowsAndTranspose(width).ResizeRowsAndTranspose(height);

    public ClosetIconImage RoundCorners(float radius) =>
        radius <= 0
            ? this
            : new(
                Width,
                Height,
                (x, y) =>
                {
                    var half = new Vector2(Width, Height) / 2;
                    // How far the pixel's centre lies past the centre of the corner's circle on
                    // each axis. Along straight edges one axis is 0, so only corners are cut.
                    var beyond = Vector2.Max(Vector2.Abs(new Vector2(x + 0.5f, y + 0.5f) - half) - half + new Vector2(radius), Vector2.Zero);
                    // The added 0.5 makes the edge fade over one pixel. At radius 10 the outermost
                    // pixel in the middle of a side has distance 9.5 and keeps its full value.
                    return this[x, y] * Math.Clamp(radius - beyond.Length() + 0.5f, 0, 1);
                }
            );

    /// <summary>With a line of one pixel around the content.</summary>
    public ClosetIconImage Outline(Color color) =>
        new(
            Width,
            Height,
            (x, y) =>
            {
                // Diagonal neighbours do not count.
                var near = Math.Max(Math.Max(this[x - 1, y].W, this[x + 1, y].W), Math.Max(this[x, y - 1].W, this[x, y + 1].W));
                // The line lies behind the pixel: opaque pixels stay unchanged and half
                // transparent ones are partly filled.
                return this[x, y] + new Vector4(color.R, color.G, color.B, 1) * color.A * near * (1 - this[x, y].W);
            }
        );

    /// <summary>Keeps what the mask's alpha covers when it is stretched over this share of the picture.</summary>
    public ClosetIconImage ApplyMask(ClosetIconImage mask, float shrinkRatio)
    {
        return new(Width, Height, (x, y) => this[x, y] * mask[InMask(x, Width, mask.Width), InMask(y, Height, mask.Height)].W);

        // Scales around the centre. At ratio 0.5, with picture and mask both 256 wide, x 64 reads
        // mask column 1 and x 63 reads -1, which is outside and clears the pixel. Floor keeps
        // small negative values outside, where a plain cast would give 0.
        int InMask(int at, int side, int maskSide) => (int)MathF.Floor((((at + 0.5f) / side - 0.5f) / shrinkRatio + 0.5f) * maskSide);
    }

    /// <summary>It belongs to the caller.</summary>
    public ImageTexture ToTexture()
    {
        var texture = new ImageTexture(Width, Height);
        foreach (var (index, pixel) in _pixels.Index())
        {
            // Divides the alpha back out, except at alpha 0, where there is nothing to divide by.
            // Filtering can leave a channel above its alpha, so the result is clamped below.
            var plain = pixel.W > 0 ? (pixel / pixel.W) with { W = pixel.W } : default;
            for (var channel = 0; channel < 4; channel++)
                texture.Pixels[index * 4 + channel] = (byte)MathF.Round(Math.Clamp(plain[channel], 0, 1) * 255);
        }
        texture.Apply();
        return texture;
    }

    /// <summary>
    /// Zero at whole numbers other than 0, so resizing to the same size returns the same pixels.
    /// The case for 0 avoids 0 / 0.
    /// </summary>
    private static float Lanczos(float x) =>
        x == 0 ? 1
        : MathF.Abs(x) >= Lobes ? 0
        : Lobes * float.SinPi(x) * float.SinPi(x / Lobes) / (MathF.PI * MathF.PI * x * x);

    /// <summary>
    /// Content 101 wide starts at x 128 - 50 = 78; content larger than the icon is cropped.
    /// </summary>
    private ClosetIconImage CenterInIcon() => new(IconSize, IconSize, (x, y) => this[x - IconSize / 2 + Width / 2, y - IconSize / 2 + Height / 2]);

    private (int Left, int Bottom, int Right, int Top) ContentBounds()
    {
        var left = Width;
        var bottom = Height;
        var right = -1;
        var top = -1;
        for (var i = 0; i < _pixels.Length; i++)
            if (_pixels[i].W > FaintAlpha)
            {
                left = Math.Min(left, i % Width);
                bottom = Math.Min(bottom, i / Width);
                right = Math.Max(right, i % Width);
                // Needs no Max, because the index climbs row by row.
                top = i / Width;
            }
        return (left, bottom, right, top);
    }

    /// <summary>
    /// Filters along rows only and swaps the axes, so a second call does the columns and swaps
    /// back: 100 x 50 becomes 50 x 20, then 20 x 10.
    /// </summary>
    private ClosetIconImage ResizeRowsAndTranspose(int width)
    {
        var step = (float)Width / width;
        // Shrinking widens the kernel so that it takes in all source pixels: from 512 to 256 it
        // reaches 6 to each side.
        var spread = Math.Max(step, 1);
        var kernels = Enumerable.Range(0, width).Select(KernelAt).ToArray();
        return new(
            Height,
            width,
            (row, column) =>
            {
                var (first, weights) = kernels[column];
                var sum = Vector4.Zero;
                for (var i = 0; i < weights.Length; i++)
                    sum += _pixels[row * Width + first + i] * weights[i];
                // The kernel has negative parts, so sharp edges can overshoot the range.
                return Vector4.Clamp(sum, Vector4.Zero, Vector4.One);
            }
        );

        (int First, float[] Weights) KernelAt(int column)
        {
            // Aligns pixel centres: at step 2, column 0 lies at 0.5, between source pixels 0 and
            // 1.
            var middle = (column + 0.5f) * step - 0.5f;
            var first = Math.Max(0, (int)(middle - Lobes * spread));
            var last = Math.Min(Width - 1, (int)(middle + Lobes * spread));
            var weights = Enumerable.Range(first, last - first + 1).Select(x => Lanczos((x - middle) / spread)).ToArray();
            // Dividing by the total keeps brightness even, also at borders where the kernel is cut
            // short.
            var total = weights.Sum();
            return (first, Array.ConvertAll(weights, weight => weight / total));
        }
    }
}
