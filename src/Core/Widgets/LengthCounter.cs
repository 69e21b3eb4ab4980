namespace Tesmira.Core;

/// <summary>Shows how long the text of a field is and may be, as soon as the field is almost full.</summary>
public sealed class LengthCounter : Component
{
    /// <summary>Shorter fields, such as those for a code, are seen to be full.</summary>
    private const int MinLimit = 10;

    private const float AlmostFull = 0.75f;

    [Authored]
    private readonly TextGraphic _count;

    protected override void OnStart()
    {
        var field = Owner.Require<InputField>();
        field.Changed.Prepend(field.Text).Subscribe(text => Show(text.Length, field.Limit)).AddTo(this);
    }

    private void Show(int length, int limit)
    {
        _count.Owner.Active = limit >= MinLimit && length >= limit * AlmostFull;
        _count.Text = $"{length}/{limit}";
    }
}
