namespace Tesmira.Features;

/// <summary>The user's taps and gestures on the avatar's screen, for all features that react to them.</summary>
public sealed class AvatarGesture
{
    /// <summary>Whether windows hide their interface. A single tap toggles it.</summary>
    public ReactiveProperty<bool> ShouldUiHidden { get; } = new();

    /// <summary>Whether the top window has an interface that a tap hides.</summary>
    public bool CanHideInterface { get; set; }

    /// <summary>A tap has hidden the interface. Features also hide it, and show it again themselves.</summary>
    public Subject<Unit> HiddenByTap { get; } = new();

    /// <summary>Whether the avatar can be zoomed with two fingers.</summary>
    public ReactiveProperty<bool> EnableZoom { get; } = new();

    /// <summary>Whether a single tap waits for a second one.</summary>
    public ReactiveProperty<bool> DoubleTapEnabled { get; } = new();

    /// <summary>Single taps; from 0 to 1 across the screen.</summary>
    public Subject<Vector2> ScreenTapEvent { get; } = new();

    /// <summary>Every tap, in pixels.</summary>
    public Subject<Vector2> RawScreenTapEvent { get; } = new();

    /// <summary>Points around a tap that nothing has handled, in pixels, until something handles one: a finger is wide.</summary>
    public Subject<Vector2> NearScreenTapEvent { get; } = new();

    /// <summary>The second tap of two; from 0 to 1 across the screen.</summary>
    public Subject<Vector2> ScreenConsecutiveTapEvent { get; } = new();

    /// <summary>Has the same effect as a single tap.</summary>
    public Subject<Unit> SimulatedTapEvent { get; } = new();

    /// <summary>Cancels the effect of this frame's tap, because a control has handled it.</summary>
    public Subject<Unit> RequestToggleCancel { get; } = new();
}
