/*
 * Lets the user pick a body and set its height and bust size, and copy or paste these sizes as
 * colour codes. Input goes to ClosetService through Choose and Resize, and the service's Selected
 * values come back to set the toggles, sliders and gauges. The controls therefore show what the
 * service holds, not what was touched last. SetSize moves a slider without notice, which keeps
 * this circle from running on.
 */
namespace Tesmira.Features;

/// <summary>The page of the body: its type, height and bust size.</summary>
public sealed class OriginalTab : Component
{
    [Authored]
    private readonly List<OriginalToggle> _originalToggles = [];

    [Authored]
    private readonly BodySizeSlider _tallSlider;

    [Authored]
    private readonly BodySizeSlider _bustSlider;

    [Authored]
    private readonly SceneObject _tallSmall;

    [Authored]
    private readonly SceneObject _tallBig;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    [Inject]
    private readonly EventTrackerTutorial _eventTrackerTutorial;

    protected override void OnStart()
    {
        foreach (var toggle in _originalToggles)
            toggle.Owner.Require<Button>().Clicked.Subscribe(_ => Choose(toggle.Original)).AddTo(this);
        _closetService.SelectedOriginal.Subscribe(ShowOriginal).AddTo(this);
        _closetService.SelectedTall.Subscribe(_tallSlider.SetSize).AddTo(this);
        _closetService.SelectedBustSize.Subscribe(_bustSlider.SetSize).AddTo(this);
        // Resize takes both sizes, so each slider passes the service's current value for the other
        // one.
        _tallSlider.Changed.Subscribe(tall => Resize(tall, _closetService.SelectedBustSize.CurrentValue)).AddTo(this);
        _bustSlider.Changed.Subscribe(bust => Resize(_closetService.SelectedTall.CurrentValue, bust)).AddTo(this);
        _tallSmall.OnLongTapAsObservable().Subscribe(_ => Copy()).AddTo(this);
        _tallBig.OnLongTapAsObservable().Subscribe(_ => Paste()).AddTo(this);
    }

    private void Choose(Original original)
    {
        _closetService.Change(look => look with { BaseBody = original.ToInternedString() });
        // The |= keeps an earlier true: going back to the first body does not clear edits made
        // elsewhere. HasEdits has to be read after Change.
        _closetStatus.IsPartsSetDirty.Value |= _closetService.HasEdits;
        if (original == Original.F001)
            _eventTrackerTutorial.TapFemaleAvatar();
        else
            _eventTrackerTutorial.TapMaleAvatar();
    }

    private void ShowOriginal(Original original)
    {
        _originalToggles.ForEach(toggle => toggle.SwitchToggle(toggle.Original == original));
        // The visibility of this slider also decides whether Copy and Paste include the bust size.
        _bustSlider.Owner.Active = original == Original.F001;
    }

    private void Resize(float tall, float bust)
    {
        // Equal sizes must stop here, or a slider that reports the value it already has would mark
        // the look as edited.
        if ((tall, bust) == (_closetService.SelectedTall.CurrentValue, _closetService.SelectedBustSize.CurrentValue))
            return;
        _closetService.Change(look => look with { Tall = tall, BustSize = bust });
        _closetStatus.IsPartsSetDirty.Value = true;
    }

    private void Copy()
    {
        // A height of 0.5 becomes (int)127.5 = 127, so "#00007F". With a visible bust slider at 1,
        // "#0000FF" follows directly.
        App.Input.Clipboard = _tallSlider.HexString + (_bustSlider.Owner.Active ? _bustSlider.HexString : "");
        _deviceUtil.ShowToast(Localizer.GetString(Label.CommonCopied), ToastStyle.blue);
    }

    private void Paste()
    {
        // A clipboard without a readable colour changes nothing and shows no message. With one
        // colour, or with the bust slider hidden, the current bust size stays.
        var count = ColorUtil.TryParseCombinedHexColors(App.Input.Clipboard, out var tall, out var bust);
        if (count == 0)
            return;
        Resize(tall.B, count == 2 && _bustSlider.Owner.Active ? bust.B : _closetService.SelectedBustSize.CurrentValue);
        _deviceUtil.ShowToast(Localizer.GetString(Label.CommonPasted), ToastStyle.blue);
    }
}

/// <summary>The button that chooses one type of body.</summary>
public sealed class OriginalToggle : Component
{
    [Authored]
    private readonly SceneObject _outline;

    [Authored]
    public Original Original { get; private set; }

    public void SwitchToggle(bool isOn) => _outline.Active = isOn;
}

/// <summary>A size of the body from 0 to 1. Its gauge shows how far that is from the usual one.</summary>
public sealed class BodySizeSlider : Component
{
    [Authored]
    private readonly Slider _slider;

    [Authored]
    private readonly SceneObject _gauge;

    /// <summary>
    /// The size at which the gauge has no width.
    /// </summary>
    [Authored]
    private readonly float _center = 0.5f;

    /// <summary>
    /// Drops the first value of each subscription, so that it does not reach Resize as an edit.
    /// </summary>
    public Observable<float> Changed => _slider.Changed.Skip(1);

    /// <summary>The size as the blue component of a colour, which is the format in which it is copied.</summary>
    public string HexString => $"#0000{(int)(_slider.Value * 255):X02}";

    /// <summary>Takes the gauge from the slider, which would fill it from the left whenever it is touched or shown again.</summary>
    protected override void OnCreate() => _slider.FillRect = null;

    /// <summary>
    /// A negative size leaves slider and gauge as they are. The gauge spans from the centre to the
    /// value: with a centre of 0.5, a size of 0.8 fills 0.5 to 0.8, and 0.2 fills 0.2 to 0.5.
    /// </summary>
    public void SetSize(float size)
    {
        if (size < 0)
            return;
        _slider.SetWithoutNotice(size);
        _gauge.Rect.AnchorMin = new Vector2(Math.Min(_slider.Value, _center), 0);
        _gauge.Rect.AnchorMax = new Vector2(Math.Max(_slider.Value, _center), 1);
    }
}
