namespace Tesmira.Core;

/// <summary>How far a control steps back while it cannot be used.</summary>
public static class UIColorUtil
{
    public const float EnableAlpha = 1;
    public const float DisableAlpha = 0.38f;

    public static float GetAlpha(bool enable) => enable ? EnableAlpha : DisableAlpha;
}
