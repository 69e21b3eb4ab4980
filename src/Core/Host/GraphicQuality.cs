namespace Tesmira.Core;

/// <summary>Decides the render resolution.</summary>
public enum GraphicQuality
{
    Low,
    Middle,
    High,
}

/// <summary>The value is the number of frames a second.</summary>
public enum TargetFrameRate
{
    FPS15 = 15,
    FPS30 = 30,
    FPS60 = 60,
}
