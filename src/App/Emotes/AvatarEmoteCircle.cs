namespace Tesmira.Features;

/// <summary>The user's emotes around a finger, clockwise from straight up. The finger chooses the one in whose direction it goes.</summary>
public sealed class AvatarEmoteCircle : Component
{
    /// <summary>How far the finger has to go to choose, in heights of the screen.</summary>
    private const float MinThreshold = 0.04f;
    private const float Margin = 16;

    /// <summary>The index of the switch for hands, and how far to the side of straight down a finger still means it.</summary>
    private const int HandTrackingIndex = int.MaxValue;
    private const float HandTrackingSlope = 0.4f;

    [Authored]
    private readonly float _fadeTime = 0.1f;

    [Authored("Item")]
    private readonly List<AvatarEmoteCircleItem> _items = [];

    /// <summary>Hangs below the emotes, while hands can be tracked.</summary>
    [Authored]
    private readonly AvatarEmoteCircleItem _handTracking;

    [Authored]
    private readonly TextGraphic _handTrackingText;

    private Vector2 _pressed;
    private int _selected = -1;

    /// <summary>Where emotes have their places.</summary>
    public IReadOnlyList<AvatarEmoteCircleItem> Items => _items;

    /// <summary>What the finger has chosen; null near the place where it came down.</summary>
    public AvatarEmoteContainer? SelectedEmote => _items.ElementAtOrDefault(_selected)?.Emote;

    public bool ShouldToggleHandTracking => _selected == HandTrackingIndex;

    private AnchoredRect Screen => Owner.Parent!.Rect;

    /// <summary>Opens around the finger; near an edge as close to it as there is room for all.</summary>
    public void ShowGestureCircle(Vector2 pixels)
    {
        _pressed = Screen.FromScreen(pixels);
        var room = (Screen.Area.Size - Owner.Rect.SizeDelta) / 2 - new Vector2(Margin);
        var below = new Vector2(0, _handTracking.Owner.Active ? _handTracking.Owner.Rect.SizeDelta.Y + Margin : 0);
        Owner.Rect.Position = Vector2.Clamp(_pressed, below - room, room);
        Owner.LocalScale = new Vector3(0.8f, 0.8f, 1);
        Owner.KillTweens();
        Owner.ScaleTo(Vector3.One, 0.16f).With(Ease.OutBack);
        Fade(0, 1);
    }

    /// <summary>The switch offers the opposite of what is.</summary>
    public void SetHandTrackingMode(bool enableHandTrackingMode, bool enableHandTracking)
    {
        _handTracking.Owner.Active = enableHandTrackingMode;
        _handTrackingText.Text = Localizer.GetString(
            enableHandTracking ? Label.CommonAvatarEmoteCircleHandTrackingOff : Label.CommonAvatarEmoteCircleHandTrackingOn
        );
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
        var way = finger - Owner.Rect.Position;
        var distance = Math.Min(way.Length(), Vector2.Distance(finger, _pressed));
        SelectItem(distance > MinThreshold * Screen.Area.Height ? GetSelectIndex(way) : -1);
    }

    private int GetSelectIndex(Vector2 way)
    {
        if (_handTracking.Owner.Active && Math.Abs(way.X) < -HandTrackingSlope * way.Y)
            return HandTrackingIndex;
        var turn = 1 + MathF.Atan2(way.X, way.Y) / MathF.Tau;
        return (int)(turn * _items.Count) % _items.Count;
    }

    private void SelectItem(int index)
    {
        if (index == _selected)
            return;
        if (_selected >= 0)
            ItemAt(_selected).SetSelected(false);
        _selected = index;
        if (index >= 0)
            ItemAt(index).SetSelected(true);
    }

    private AvatarEmoteCircleItem ItemAt(int index) => index == HandTrackingIndex ? _handTracking : _items[index];

    private Tween Fade(float from, float to)
    {
        var group = Owner.Require<CanvasGroup>();
        Owner.Active = true;
        group.KillTweens();
        group.Alpha = from;
        return group.FadeTo(to, _fadeTime);
    }
}
