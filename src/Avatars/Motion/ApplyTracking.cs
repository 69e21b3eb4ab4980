namespace Tesmira.Avatars;

/// <summary>Which parts of the body follow the tracked face, as files and settings name them.</summary>
public enum ApplyTrackingMode
{
    FullBody,
    ArmExclude,
    HeadNeckOnly,
    None,
    UpperBody,
    ArmHeadNeckExclude,
}

/// <summary>Which parts of the body follow the tracked face.</summary>
[Flags]
public enum ApplyTrackingMask
{
    None = 0,
    HeadNeck = 1,
    Arm = 2,
    Spine = 4,
    LowerBody = 8,
    FullBody = HeadNeck | Arm | Spine | LowerBody,
    ArmExclude = HeadNeck | Spine | LowerBody,
    UpperBody = HeadNeck | Arm | Spine,
    ArmHeadNeckExclude = Spine | LowerBody,
}

public static class ApplyTrackingModes
{
    public static ApplyTrackingMask GetTrackingMask(this ApplyTrackingMode mode) =>
        mode switch
        {
            ApplyTrackingMode.FullBody => ApplyTrackingMask.FullBody,
            ApplyTrackingMode.ArmExclude => ApplyTrackingMask.ArmExclude,
            ApplyTrackingMode.HeadNeckOnly => ApplyTrackingMask.HeadNeck,
            ApplyTrackingMode.UpperBody => ApplyTrackingMask.UpperBody,
            ApplyTrackingMode.ArmHeadNeckExclude => ApplyTrackingMask.ArmHeadNeckExclude,
            _ => ApplyTrackingMask.None,
        };
}
