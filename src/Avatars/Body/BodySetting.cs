/*
 * Holds the proportions of a body at one height and blends them with another's. BodySizeChanger
 * blends its default body towards its tallest or shortest one, then applies the result to bones
 * and chin. Setters are private and a blend is a new object, so both sources stay unchanged.
 */
namespace Tesmira.Avatars;

/// <summary>A body of one height. Chin values are weights of blend shapes, 0 to 100.</summary>
public sealed class BodySetting
{
    public BodySetting() { }

    public BodySetting(float headScale, float headPositionX, float accMouthPositionX, float rootScale, float chinContraction, float chinExpansion)
    {
        HeadScale = headScale;
        HeadPositionX = headPositionX;
        AccMouthPositionX = accMouthPositionX;
        RootScale = rootScale;
        ChinContraction = chinContraction;
        ChinExpansion = chinExpansion;
    }

    [Authored]
    public float HeadScale { get; private set; }

    /// <summary>
    /// Local X of the head bone, which BodySizeChanger writes again after animations.
    /// </summary>
    [Authored]
    public float HeadPositionX { get; private set; }

    [Authored]
    public float AccMouthPositionX { get; private set; }

    [Authored]
    public float RootScale { get; private set; }

    /// <summary>
    /// Rises towards the shortest body: a height of 0.35, halfway below the default 0.7, gives 50.
    /// </summary>
    [Authored]
    public float ChinContraction { get; private set; }

    [Authored]
    public float ChinExpansion { get; private set; }

    /// <summary>A body between this one and another.</summary>
    public BodySetting Towards(BodySetting other, float part) =>
        new(
            float.Lerp(HeadScale, other.HeadScale, part),
            float.Lerp(HeadPositionX, other.HeadPositionX, part),
            float.Lerp(AccMouthPositionX, other.AccMouthPositionX, part),
            float.Lerp(RootScale, other.RootScale, part),
            float.Lerp(ChinContraction, other.ChinContraction, part),
            float.Lerp(ChinExpansion, other.ChinExpansion, part)
        );
}
