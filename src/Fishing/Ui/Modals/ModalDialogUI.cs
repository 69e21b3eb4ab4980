/*
 * Opens and closes a dialog by fading its cover and scaling its frame, one after the other in a
 * single sequence. Initialize has to run before Open or Close: it reads the cover's authored
 * opacity, by which later fades are multiplied, and collapses both objects to zero scale.
 */
namespace Tesmira.Fishing;

/// <summary>A frame that pops up over a dimming cover.</summary>
public class ModalDialogUI : Component
{
    [Authored]
    private readonly Image _cover;

    [Authored]
    private readonly SceneObject _dialog;

    [Authored]
    private readonly float _coverAnimDuration = 0.2f;

    [Authored]
    private readonly float _dialogAnimDuration = 0.4f;

    private Tween? _sequence;
    private float _coverAlpha;

    public virtual void Initialize()
    {
        _coverAlpha = _cover.Alpha;
        _cover.Owner.LocalScale = default;
        _dialog.LocalScale = default;
    }

    public virtual void Open() => Play(0, 1, Ease.OutBack);

    public virtual void Close() => Play(1, 0, Ease.InBack).Then(() => _cover.Owner.LocalScale = default);

    private Tween Play(float from, float to, Ease ease)
    {
        // Finishes a sequence that is still under way, so that it and the new one don't both drive
        // the cover and the frame.
        _sequence?.Complete();
        // Initialize and Close leave the cover at zero scale, where no fade could be seen.
        _cover.Owner.LocalScale = Vector3.One;
        _cover.Alpha = from * _coverAlpha;
        _dialog.LocalScale = new Vector3(from);
        _sequence = new Sequence()
            .Append(_cover.FadeTo(to * _coverAlpha, _coverAnimDuration).With(Ease.Linear))
            .Append(_dialog.ScaleTo(new Vector3(to), _dialogAnimDuration).With(ease))
            .BoundTo(this);
        return _sequence;
    }
}

public sealed class ReactionMenuUI : ModalDialogUI
{
    protected override void OnStart() => Initialize();
}

public sealed class PresentReceiveModal : Component
{
    [Authored]
    private readonly Button _closeButton;

    public void InitModal(Action callback) => _closeButton.Clicked.Do(_ => callback()).Subscribe(_ => Owner.Destroy()).AddTo(this);
}
