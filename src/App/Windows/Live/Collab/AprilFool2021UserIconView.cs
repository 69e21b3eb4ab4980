/*
 * Draws the state that its presenter sets: picture, mute mark and a rim that is green for a short
 * time. Highlight starts a countdown, OnUpdate runs it down, and Light keeps the time and the
 * colour in step.
 */
namespace Tesmira.Features;

/// <summary>A user's icon whose rim lights up while they speak, with a mark while their microphone is off.</summary>
public sealed class AprilFool2021UserIconView : Component
{
    private const float DefaultHighlightTime = 0.5f;
    private static readonly Color HighlightColor = new(0, 219 / 255f, 0.2f, 1);

    /// <summary>The placeholder lies behind it.</summary>
    [Authored]
    private readonly TextureImage _iconImage;

    [Authored]
    private readonly Image _backgroundImage;

    [Authored]
    private readonly SceneObject _muteImage;

    [Authored]
    private readonly Button _iconButton;

    /// <summary>
    /// Seconds left. At 0.2 seconds a frame, it goes 0.5, 0.3, 0.1, -0.1; the last turns the rim
    /// white and stops the countdown.
    /// </summary>
    private float _highlightTime;

    public bool IsLit => _highlightTime > 0;

    public Observable<Unit> OnClickAsObservable() => _iconButton.Clicked;

    public void SetUserIcon(Texture? texture)
    {
        _iconImage.Texture = texture;
        _iconImage.Owner.Active = texture != null;
        Clear();
    }

    public void Mute(bool muted)
    {
        // Repeating the same state must not put out a rim that is still lit.
        if (muted == _muteImage.Active)
            return;
        _muteImage.Active = muted;
        Light(0);
    }

    public void Highlight() => Light(DefaultHighlightTime);

    public void Clear()
    {
        _muteImage.Active = false;
        Light(0);
    }

    protected override void OnUpdate()
    {
        if (IsLit)
            Light(_highlightTime - App.Time.Delta);
    }

    private void Light(float seconds)
    {
        _highlightTime = seconds;
        _backgroundImage.Color = seconds > 0 ? HighlightColor : Color.White;
    }
}
