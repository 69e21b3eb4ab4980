namespace Tesmira.Core;

/// <summary>The alpha of enabled and disabled controls.</summary>
public static class UIColorUtil
{
    public const float EnableAlpha = 1;
    public const float DisableAlpha = 0.38f;

    public static float GetAlpha(bool enable) => enable ? EnableAlpha : DisableAlpha;
}
