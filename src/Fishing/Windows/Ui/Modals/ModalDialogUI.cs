/*
 * Opens and closes a dialog with one shared animation, Play, which runs from 0 to 1 or back; Close
 * also deactivates the object at the end.
 */
namespace Tesmira.Fishing;

/// <summary>A dialog that pops up over a dimming cover. Its object is active only while it is open.</summary>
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

    public void Open()
    {
        Owner.Active = true;
        Play(0, 1, Ease.OutBack);
    }

    public void Close() => Play(1, 0, Ease.InBack).Then(() => Owner.Active = false);

    /// <summary>
    /// Keeps the authored alpha as the cover's full strength before Play overwrites it. With 0.6,
    /// opening fades from 0 to 0.6.
    /// </summary>
    protected override void OnCreate() => _coverAlpha = _cover.Alpha;

    private Tween Play(float from, float to, Ease ease)
    {
        _sequence?.Complete();
        _cover.Alpha = from * _coverAlpha;
        _dialog.LocalScale = new Vector3(from);
        // The steps run one after the other, so the authored defaults add up to 0.2 + 0.4 = 0.6.
        _sequence = new Sequence()
            .Append(_cover.FadeTo(to * _coverAlpha, _coverAnimDuration).With(Ease.Linear))
            .Append(_dialog.ScaleTo(new Vector3(to), _dialogAnimDuration).With(ease))
            .BoundTo(this);
        return _sequence;
    }
}
