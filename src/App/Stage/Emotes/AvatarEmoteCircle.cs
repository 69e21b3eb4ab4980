namespace Tesmira.Features;

/// <summary>The user's emotes around a finger, clockwise from straight up. The finger chooses the one in whose direction it moves.</summary>
public sealed class AvatarEmoteCircle : Component
{
    /// <summary>How far the finger has to go to choose, in heights of the screen.</summary>
    private const float MinThreshold = 0.04f;
    private const float Margin = 16;

    [Authored]
    private readonly float _fadeTime = 0.1f;

    [Authored]
    private readonly AvatarEmoteCircleItemContainer _itemContainer;

    [Authored]
    private readonly AvatarEmoteCircleItemContainer _handTrackingItemContainer;

    private Vector2 _pressPosition;
    private bool _isTrackingHands;

    public AvatarEmoteCircleItemContainer ActiveItemContainer =>
        _handTrackingItemContainer.Owner.Active ? _handTrackingItemContainer : _itemContainer;

    /// <summary>What the finger has chosen; -1 near the point where it came down.</summary>
    public int SelectIndex { get; private set; } = -1;

    private AnchoredRect Screen => Owner.Parent!.Rect;

    /// <summary>Opens around the finger; near an edge of the screen, as close to it as the whole circle fits.</summary>
    public void ShowGestureCircle(Vector2 pixels)
    {
        _pressPosition = Screen.FromScreen(pixels);
        var room = (Screen.Area.Size - Owner.Rect.SizeDelta) / 2 - new Vector2(Margin);
        Owner.Rect.Position = Vector2.Clamp(_pressPosition, -room, room);
        // The language may have changed.
        _handTrackingItemContainer.SetHandTrackingText(
            Localizer.GetString(_isTrackingHands ? Label.CommonAvatarEmoteCircleHandTrackingOff : Label.CommonAvatarEmoteCircleHandTrackingOn)
        );
        Owner.LocalScale = new Vector3(0.8f, 0.8f, 1);
        Owner.KillTweens();
        Owner.ScaleTo(Vector3.One, 0.16f).With(Ease.OutBack);
        Fade(0, 1);
    }

    public void HideGestureCircle()
    {
        SelectItem(-1);
        Fade(1, 0).Then(() => Owner.Active = false);
    }

    /// <summary>Chooses what lies in the finger's direction. Back where it came from, or in the middle, it chooses nothing.</summary>
    public void Follow(Vector2 pixels)
    {
        var finger = Screen.FromScreen(pixels);
        var direction = finger - Owner.Rect.Position;
        var distance = Math.Min(direction.Length(), Vector2.Distance(finger, _pressPosition));
        SelectItem(
            distance > MinThreshold * Screen.Area.Height
                ? ActiveItemContainer.GetSelectIndexByAngle(AvatarEmoteController.GetAngle(Vector2.Zero, direction))
                : -1
        );
    }

    public void SetClosetIconBySlotIndex(int slotIndex, Sprite? sprite)
    {
        _itemContainer.SetClosetIconBySlotIndex(slotIndex, sprite);
        _handTrackingItemContainer.SetClosetIconBySlotIndex(slotIndex, sprite);
    }

    /// <summary>If hands can be tracked, the ring has one more item, which switches that on or off.</summary>
    public void SetHandTrackingMode(bool enableHandTrackingMode, bool enableHandTracking)
    {
        _itemContainer.Owner.Active = !enableHandTrackingMode;
        _handTrackingItemContainer.Owner.Active = enableHandTrackingMode;
        _isTrackingHands = enableHandTracking;
    }

    private void SelectItem(int index)
    {
        // Two lit items would look like two choices.
        if (index >= 0 && SelectIndex < 0)
            ActiveItemContainer.SetTutorialMode(false);
        SelectIndex = index;
        ActiveItemContainer.SelectItem(index);
    }

    private Tween Fade(float from, float to)
    {
        var group = Owner.Require<CanvasGroup>();
        Owner.Active = true;
        group.KillTweens();
        group.Alpha = from;
        return group.FadeTo(to, _fadeTime);
    }
}
