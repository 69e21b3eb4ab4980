/*
 * Fades the medal button between its on and off images and blinks the footer's medal number. The
 * two effects have separate tweens, and each ignores a call that asks for the state it already
 * has. SetActiveMedalButton drives SetMedalImageAlpha step by step, while SetTextBlink reads and
 * writes the colour through the footer.
 */
namespace Tesmira.Fishing;

/// <summary>The footer's button for more medals, and the blinking of their count.</summary>
public sealed class VodoFooterMedalView : Component
{
    [Inject]
    private readonly VodoFooter _footer;

    private readonly Subject<Unit> _pressed = new();
    private Tween? _fade;
    private Tween? _blink;
    private bool _isBlinking;
    private Color? _standardColor;

    [Authored]
    private readonly Image _medalImageOn;

    [Authored]
    private readonly Image _medalImageOff;

    [Authored]
    private readonly CanvasGroup _canvasGroupForMedalImageOn;

    [Authored]
    private readonly float _duration = 0.3f;

    [Authored]
    private readonly float _fontColorBlinkRate = 0.5f;

    public Observable<Unit> OnPressMedalImage => _pressed;
    public bool IsEnableMedalButton { get; private set; } = true;

    public void Initialize(bool isPlayer)
    {
        SetMedalImageAlpha(1);
        // This follows the alpha of 1, which switched the on image on and the off image off, so
        // the audience ends up with neither.
        if (isPlayer)
            _medalImageOn.AsButton(isPlayer).Subscribe(_pressed.OnNext).AddTo(this);
        else
            _medalImageOn.Owner.Active = false;
    }

    /// <summary>
    /// A negative duration means the authored _duration; 0 is taken as given.
    /// </summary>
    public void SetActiveMedalButton(bool isActive, float duration = -1)
    {
        if (isActive == IsEnableMedalButton)
            return;
        _fade?.Kill();
        IsEnableMedalButton = isActive;
        // Touches stay off during the fade and return only at the end of a fade to on, although
        // IsEnableMedalButton holds the new state at once.
        SetInteractableMedalButtons(false);
        _fade = Tween
            .Value(isActive ? 0 : 1, isActive ? 1 : 0, duration < 0 ? _duration : duration, SetMedalImageAlpha)
            .Then(() => SetInteractableMedalButtons(isActive))
            .BoundTo(this);
    }

    public void SetMedalImageAlpha(float alpha)
    {
        _canvasGroupForMedalImageOn.Alpha = alpha;
        // At 0.5 both images are active; at 0 or 1 only one is.
        _medalImageOn.Owner.Active = alpha > 0;
        _medalImageOff.Owner.Active = alpha < 1;
    }

    public void SetInteractableMedalButtons(bool isActive)
    {
        _canvasGroupForMedalImageOn.Interactable = isActive;
        _canvasGroupForMedalImageOn.TakesTouches = isActive;
    }

    public void SetTextBlink(bool isEnable)
    {
        if (isEnable == _isBlinking)
            return;
        _isBlinking = isEnable;
        _blink?.Kill();
        // Read once, before the first blink has tinted the number. A later reading could catch a
        // colour in between and keep it as the standard.
        var standard = _standardColor ??= _footer.GetMedalNumFontColor();
        if (isEnable)
            _footer.SetMedalNumFontColor(standard);
        // Stopping starts from whatever colour the number has at that moment and leads back to the
        // standard.
        _blink = Tween
            .To(
                _footer.GetMedalNumFontColor,
                color => _footer.SetMedalNumFontColor(color),
                isEnable ? Defines.FontColorNegative : standard,
                _fontColorBlinkRate
            )
            .With(Ease.InOutQuad)
            .Repeat(isEnable ? -1 : 1, backAndForth: true)
            .BoundTo(this);
    }
}
