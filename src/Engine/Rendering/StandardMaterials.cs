namespace Engine;

/// <summary>What lines, sprites and particles are drawn with when they were given no material.</summary>
internal sealed class StandardMaterials
{
    private const int DotSize = 64;

    public StandardMaterials(ShaderLibrary shaders)
    {
        Sprite = new Material(shaders.Find("Engine/Sprite")!);
        Line = new Material(shaders.Find("Engine/Line")!);
        Particle = new Material(shaders.Find("Engine/Particle")!);
        Particle.Set("_MainTex", SoftDot());
    }

    public Material Sprite { get; }
    public Material Line { get; }

    /// <summary>Shows each particle as a soft round dot.</summary>
    public Material Particle { get; }

    private static ImageTexture SoftDot()
    {
        var dot = new ImageTexture(DotSize, DotSize);
        for (var i = 0; i < DotSize * DotSize; i++)
        {
            var place = new Vector2(i % DotSize, i / DotSize) + new Vector2(0.5f);
            var edge = Math.Clamp(1 - (place / DotSize * 2 - Vector2.One).Length(), 0, 1);
            dot.Pixels.Slice(i * 4, 3).Fill(255);
            dot.Pixels[i * 4 + 3] = (byte)(255 * edge * edge * (3 - 2 * edge));
        }
        return dot;
    }
}
