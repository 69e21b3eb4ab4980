/*
 * Handles the look of a single choice on the emote circle: icon, caption, highlight and tutorial
 * pulse. Its type and slot are authored and can't be set from outside, and its methods change
 * visuals only.
 */
namespace Tesmira.Features;

public enum AvatarEmoteCircleItemType
{
    Emote,
    EmoteList,
    HandTracking,
}

/// <summary>One choice on the emote circle.</summary>
public sealed class AvatarEmoteCircleItem : Component
{
    private const float SelectedSize = 1.12f;

    [Authored]
    private readonly Image _closetIcon;

    [Authored]
    private readonly SceneObject _light;

    [Authored]
    private readonly TextGraphic? _text;

    [Authored]
    private readonly CanvasGroup _pulse;

    [Authored]
    public AvatarEmoteCircleItemType ItemType { get; private set; }

    /// <summary>The slot whose emote this item plays.</summary>
    [Authored]
    public int SlotIndex { get; private set; }

    public void SetClosetIcon(Sprite? icon)
    {
        _closetIcon.Sprite = icon;
        _closetIcon.Enabled = icon != null;
    }

    public void SetText(string text)
    {
        if (_text != null)
            _text.Text = text;
    }

    public void SetSelected(bool isSelected)
    {
        // The light doubles as the record of the selected state, so repeating the same value
        // doesn't restart the scaling.
        if (_light.Active == isSelected)
            return;
        _light.Active = isSelected;
        var size = isSelected ? SelectedSize : 1;
        Owner.ScaleTo(new Vector3(size, size, 1), 0.12f).With(Ease.OutBack);
    }

    public void SetTutorialMode(bool isOn)
    {
        // The running fade repeats, so it is stopped before the alpha is reset; otherwise it would
        // go on changing the alpha.
        _pulse.KillTweens();
        _pulse.Owner.Active = isOn;
        _pulse.Alpha = 0;
        if (isOn)
            _pulse.FadeTo(1, 1).Repeat(-1, backAndForth: true);
    }
}
