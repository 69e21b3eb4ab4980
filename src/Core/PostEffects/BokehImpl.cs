namespace Tesmira.Core;

/// <summary>
/// Blurs the whole scene, behind a modal panel. Photos and movies show no panels, so they stay sharp. It runs after the bloom, so that the glow is
/// blurred too.
/// </summary>
public sealed class BokehImpl() : BlurEffect("Bokeh", priority: 10, active: false)
{
    [Authored]
    public float BlurDiffusion { get; set; } = 2;

    public override float BlurAmount => BlurAmountOf(BlurDiffusion);

    private protected override bool IsVisible => Active && BlurDiffusion != 0 && !App.Graphics.IsCaptured;

    private protected override void Record(CameraCommands commands, Material material) =>
        commands.Draw(Blur(BlurPass, 4, 8, 16, 8, 4), CameraCommands.Picture);
}
