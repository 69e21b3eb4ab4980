namespace Tesmira.Desktop;

/// <summary>
/// A page, sheet or dialog of the host, hidden until it calls <see cref="Show"/>. It sits on the root of the template "Tesmira/Prefabs/Host/" plus
/// the name of its class. The back key, a "BackButton" and a tap on a "Veil" call <see cref="Back"/>.
/// </summary>
internal abstract class HostScreen : HostHandler
{
    private const float SecondsToShow = 0.24f;
    private const float SecondsToHide = 0.16f;

    [Authored]
    private readonly Button? _backButton;

    [Authored]
    private readonly SceneObject? _veil;

    private SceneObject? _opener;

    /// <summary>What had the focus when the screen opened, and gets it back.</summary>
    private SceneObject? _focusBefore;

    public bool IsShown { get; private set; }

    /// <summary>Whether the screen has made way for a while, and still has to come back.</summary>
    public bool IsAside { get; private set; }

    /// <summary>Shows the screen in front of the host's others.</summary>
    public void Show()
    {
        Owner.SiblingIndex = int.MaxValue;
        if (!IsShown && !IsAside)
            _focusBefore = App.Ui.Focus;
        IsAside = false;
        if (IsShown)
            return;
        IsShown = true;
        _opener = App.Ui.LastClicked;
        Owner.Require<CanvasGroup>().TakesTouches = true;
        Fade(1, SecondsToShow);
    }

    public void Hide()
    {
        IsAside = false;
        if (!IsShown)
            return;
        IsShown = false;
        ReturnFocus();
        Fade(0, SecondsToHide).Then(() => Owner.Active = false);
    }

    /// <summary>Makes way for a while. The screen keeps what it shows, until <see cref="Show"/> brings it back.</summary>
    public virtual void PutAside()
    {
        IsAside = true;
        IsShown = false;
        Owner.Require<CanvasGroup>().TakesTouches = false;
        Fade(0, SecondsToHide);
    }

    /// <summary>Whether a tap beside the screen closes it.</summary>
    protected virtual bool ClosesBeside => true;

    /// <summary>Called when the user leaves the screen without choosing anything.</summary>
    public virtual void Back() => Hide();

    /// <summary>A whole number, formatted for the user's language.</summary>
    protected static string Number(long number) => number.ToString("N0", Localizer.Culture);

    protected override void OnCreate()
    {
        Owner.GetOrAdd<CanvasGroup>().Alpha = 0;
        var backKey = Owner.GetOrAdd<BackKeyTarget>();
        backKey.IsReady = () => IsShown;
        backKey.WaitsForAnswer = _veil == null && _backButton == null;
        backKey.Presses.Subscribe(_ => Back()).AddTo(this);
        if (_backButton != null)
            On(_backButton, Back);
        if (_veil == null || !ClosesBeside)
            return;
        _veil.On(PointerAction.Click).Subscribe(_ => Back()).AddTo(this);
        _veil
            .On(PointerAction.Press)
            .Where(_ => _veil.Get<Image>() is { Alpha: 0 })
            .Subscribe(press => App.Ui.PassOn(press, MakeWay, _opener))
            .AddTo(this);
    }

    /// <summary>Ignores clicks while the screen fades out, so that a double tap acts once.</summary>
    protected void On(Button button, Action handle) => button.Clicked.Where(_ => IsShown).Subscribe(_ => handle()).AddTo(this);

    /// <inheritdoc cref="On(Button, Action)"/>
    protected void On(Button button, Func<Task> handle) => On(button, () => handle().Forget());

    /// <summary>What isn't dimmed answers at once, while the screen still fades out.</summary>
    private void MakeWay()
    {
        Back();
        Owner.Require<CanvasGroup>().TakesTouches = IsShown;
    }

    /// <summary>Not to a field: whoever has closed a question doesn't expect to be typing again.</summary>
    private void ReturnFocus()
    {
        if (App.Ui.Focus != null && !App.Ui.Focus.IsBelow(Owner))
            return;
        if (_focusBefore != null && _focusBefore.Get<Control>() is { CanInteract: true } and not InputField)
            App.Ui.ReturnFocus(_focusBefore);
    }

    private Tween Fade(float alpha, float seconds)
    {
        Owner.Active = true;
        var group = Owner.Require<CanvasGroup>();
        group.IsLeaving = !IsShown;
        group.KillTweens();
        return group.FadeTo(alpha, seconds).With(Ease.OutCubic);
    }
}
