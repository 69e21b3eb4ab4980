/*
 * Pairs each size choice with a fixed font size through one switch, so a new choice needs its own
 * case there.
 */
namespace Tesmira.Features;

/// <summary>The font sizes of comments.</summary>
public static class CommentSize
{
    public const int SmallFontSize = 12;
    public const int MediumFontSize = 14;
    public const int LargeFontSize = 16;

    public enum Type
    {
        Small,
        Medium,
        Large,
    }

    /// <summary>
    /// A value without a case, such as (Type)3, throws.
    /// </summary>
    public static int GetFontSize(Type type) =>
        type switch
        {
            Type.Small => SmallFontSize,
            Type.Medium => MediumFontSize,
            Type.Large => LargeFontSize,
            _ => throw new ArgumentOutOfRangeException(nameof(type)),
        };
}
