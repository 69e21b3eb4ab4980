namespace Engine;

/// <summary>What lines, sprites and particles are drawn with when they were given no material.</summary>
internal sealed class StandardMaterials(ShaderLibrary shaders)
{
    private const int SpriteSize = 64;

    private static readonly int SpriteCount = Enum.GetValues<ParticleSprite>().Length;

    /// <summary>Indexed by the sprite; the additive materials come after the others.</summary>
    private readonly Material?[] _particles = new Material?[SpriteCount * 2];

    public Material Sprite { get; } = new(shaders.Find("Engine/Sprite")!);
    public Material Line { get; } = new(shaders.Find("Engine/Line")!);

    public Material Particle(ParticleSprite sprite, bool additive)
    {
        ref var material = ref _particles[(int)sprite + (additive ? SpriteCount : 0)];
        if (material != null)
            return material;
        material = new Material(shaders.Find("Engine/Particle")!);
        material.SetKeyword("_ADD", additive);
        if (sprite != ParticleSprite.Square)
            material.Set("_MainTex", TextureOf(sprite));
        return material;
    }

    private static ImageTexture TextureOf(ParticleSprite sprite)
    {
        var texture = new ImageTexture(SpriteSize, SpriteSize);
        for (var i = 0; i < SpriteSize * SpriteSize; i++)
        {
            var texel = new Vector2(i % SpriteSize, i / SpriteSize) + new Vector2(0.5f);
            var inside = Math.Clamp(Inside(sprite, texel / SpriteSize * 2 - Vector2.One), 0, 1);
            texture.Pixels.Slice(i * 4, 3).Fill(255);
            // Smoothstep: the edge of the shape has no visible line on either side.
            texture.Pixels[i * 4 + 3] = (byte)(255 * inside * inside * (3 - 2 * inside));
        }
        return texture;
    }

    /// <summary>0 at the edge of the shape, 1 where it is solid.</summary>
    private static float Inside(ParticleSprite sprite, Vector2 fromCenter) =>
        sprite switch
        {
            ParticleSprite.Disc => (1 - fromCenter.Length()) * 12,
            ParticleSprite.Ring => (0.07f - Math.Abs(fromCenter.Length() - 0.92f)) * 20,
            ParticleSprite.Star => (1.1f - MathF.Sqrt(MathF.Abs(fromCenter.X)) - MathF.Sqrt(MathF.Abs(fromCenter.Y))) * 5,
            ParticleSprite.Flame => (FlameWidth(fromCenter.Y) - MathF.Abs(fromCenter.X)) * 3,
            _ => 1 - fromCenter.Length(),
        };

    /// <summary>Widest in its lower third.</summary>
    private static float FlameWidth(float y) => 1.3f * (1 - y) * MathF.Sqrt((1 + y) / 2);
}
