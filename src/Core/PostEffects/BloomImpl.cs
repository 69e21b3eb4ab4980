namespace Tesmira.Core;

/// <summary>A glow around bright areas. Only the last pass, which adds it to the frame, runs at full resolution.</summary>
public sealed class BloomImpl() : BlurEffect("Bloom", priority: 5, active: true)
{
    private static readonly NameHash ColorProperty = "_BloomColor";
    private static readonly NameHash DataProperty = "_BloomData";
    private static readonly int[][] Divisors =
    [
        [2],
        [4, 2],
        [4, 8, 4],
        [4, 8, 16, 8, 4],
    ];

    /// <summary>How far the glow spreads.</summary>
    [Authored]
    public float BloomDiffusion { get; set; } = 2;

    [Authored]
    public Color BloomColor { get; set; } = Color.White;

    [Authored]
    public float BloomAmount { get; set; } = 1;

    /// <summary>The brightness above which a pixel glows, 0 to 1.</summary>
    [Authored]
    public float BloomThreshold { get; set; }

    /// <summary>How softly the glow sets in, as a fraction of the threshold.</summary>
    [Authored]
    public float BloomSoftness { get; set; }

    public int NumberOfPasses => float.IsFinite(BloomDiffusion) ? (int)Math.Clamp(MathF.Ceiling(4 * BloomDiffusion), 1, 4) : 1;

    public override float BlurAmount => NumberOfPasses == 1 ? 4 * BloomDiffusion : BlurAmountOf(BloomDiffusion);

    private protected override bool IsVisible => Active && BloomAmount != 0;

    private protected override void Record(CameraCommands commands, Material material)
    {
        var knee = BloomThreshold * BloomSoftness;
        material.Set(ColorProperty, new Vector4(BloomColor.R, BloomColor.G, BloomColor.B, BloomColor.A) * BloomAmount);
        // Threshold, start and width of the soft knee, and the factor of its curve. The small term saves a hard knee from a division by zero.
        material.Set(DataProperty, new Vector4(BloomThreshold, BloomThreshold - knee, 2 * knee, 1 / (4 * knee + 0.00001f)));
        commands.Draw(Blur(BrightPass, Divisors[NumberOfPasses - 1]), CameraCommands.Picture, material, AddPass);
    }
}
