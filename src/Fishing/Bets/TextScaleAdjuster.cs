/*
 * Scales its owner down when the laid-out text is wider than the limit, always from the scale
 * found at the first SetText.
 */
namespace Tesmira.Fishing;

/// <summary>Shrinks the text beside it, so that it never gets wider than a limit.</summary>
public sealed class TextScaleAdjuster : Component
{
    private Vector3? _defaultScale;

    [Authored]
    private readonly float _textFieldsWidthLimit;

    private TextGraphic Label => Owner.Require<TextGraphic>();

    public string GetText() => Label.Text;

    public Color GetFontColor() => Label.Color;

    public void SetFontColor(Color color) => Label.Color = color;

    public void SetText(string text)
    {
        Label.Text = text;
        // Kept once, before any shrinking, so that repeated calls don't multiply. With a limit of
        // 200, a width of 400 gives half this scale.
        _defaultScale ??= Owner.LocalScale;
        if (Label.LayoutOf(text).Size.X is > 0 and var width)
            Owner.LocalScale = _defaultScale.Value * Math.Min(_textFieldsWidthLimit / width, 1);
    }
}
