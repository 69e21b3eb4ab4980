using System.Runtime.CompilerServices;

namespace Tesmira.Fishing;

/// <summary>
/// The game's button. It grows under the finger. After a tap on any of them, all ignore taps for a moment, so that two quick taps never do two
/// things.
/// </summary>
public sealed class GameButton : Button, IHighlight
{
    private const float ButtonScaler = 1.1f;
    private const float ScaleSpeed = 0.3f;
    private static readonly AppLocal<StrongBox<double>> LastTapOfAny = new(() => new StrongBox<double>(double.NegativeInfinity));

    private bool _isPlayer = true;
    private Func<bool>? _when;
    private float _throttle;
    private bool _isGrown;
    private double _lastTap = double.NegativeInfinity;

    public GameButton() => Tints = false;

    /// <summary>Off for a backdrop, which only takes the tap.</summary>
    [Authored]
    public bool Grows { get; set; } = true;

    /// <summary>Seconds for which it ignores taps after a tap on any button.</summary>
    [Authored]
    public float Interval { get; set; } = 0.3f;

    /// <summary>Whether the back key presses it too.</summary>
    [Authored]
    public bool TakesBackKey { get; set; }

    /// <summary>Whether the return key presses it. Not for a button that costs something: that needs a tap.</summary>
    [Authored]
    public bool IsLit { get; set; }

    public override bool CanInteract =>
        MayBeTapped && App.Time.UnscaledNow - LastTapOfAny.Value.Value >= Interval && App.Time.UnscaledNow - _lastTap >= _throttle;

    public TextGraphic Label => Owner.Find("Label")!.Require<TextGraphic>();

    private bool MayBeTapped => base.CanInteract && _isPlayer && _when?.Invoke() != false;

    /// <summary>Enables the button, or covers it with its object "Disabled".</summary>
    public void SetEnabled(bool isEnabled)
    {
        Interactable = isEnabled;
        Owner.Find("Disabled")!.Active = !isEnabled;
    }

    /// <summary>Its taps. Subscribing also restricts the button, as <see cref="Restrict"/> does.</summary>
    public Observable<Unit> Taps(bool isPlayer = true, Func<bool>? when = null, float throttle = 0) =>
        Observable.Defer(() =>
        {
            Restrict(isPlayer, when, throttle);
            return Clicked;
        });

    /// <summary>Decides who may tap it, and when.</summary>
    /// <param name="isPlayer">False makes it a mere image, which is what viewers get.</param>
    /// <param name="when">It ignores taps while this returns false.</param>
    /// <param name="throttle">Seconds for which it ignores taps after its own.</param>
    public void Restrict(bool isPlayer = true, Func<bool>? when = null, float throttle = 0)
    {
        _isPlayer = isPlayer;
        _when = when;
        _throttle = throttle;
    }

    protected override void OnCreate()
    {
        if (TakesBackKey)
            TakeBackKey();
        Clicked
            .Subscribe(_ =>
            {
                _lastTap = App.Time.UnscaledNow;
                LastTapOfAny.Value.Value = _lastTap;
            })
            .AddTo(this);
        Owner.Watch(PointerAction.Press).Where(_ => CanInteract).Subscribe(_ => Grow(ButtonScaler)).AddTo(this);
        Observable
            .Merge(Owner.Watch(PointerAction.Release), Owner.Watch(PointerAction.Leave), Owner.Watch(PointerAction.Cancel))
            .Where(_ => _isGrown)
            .Subscribe(_ => Grow(1))
            .AddTo(this);
    }

    /// <summary>The back key works right after a tap too, because it can't be an accidental second tap.</summary>
    private void TakeBackKey()
    {
        var backKey = Owner.GetOrAdd<BackKeyTarget>();
        backKey.IsReady = () => MayBeTapped;
        backKey.Presses.Subscribe(_ => Click()).AddTo(this);
    }

    private void Grow(float size)
    {
        if (!Grows)
            return;
        _isGrown = size != 1;
        this.KillTweens();
        Tween.To(() => Owner.LocalScale, scale => Owner.LocalScale = scale, new Vector3(size, size, 1), ScaleSpeed).BoundTo(this);
    }
}

public static class CommonButtonScaleAnimation
{
    public const float ExtensionScale = 1.08f;

    /// <summary>Makes an image or a text a <see cref="GameButton"/>, unless it is a button already. For a viewer it stays as it is.</summary>
    /// <param name="extension">The size of the touch area, as a multiple of the target's size.</param>
    public static Observable<Unit> AsButton(this Component target, bool isPlayer = true, float extension = ExtensionScale, float interval = 0.3f)
    {
        var button = target.Owner.Get<Button>();
        if (button == null && isPlayer)
        {
            var added = target.Owner.Add<GameButton>();
            added.Interval = interval;
            button = added;
            var area = new SceneObject(target.Name + "_Collision", target.Owner).Add<HitArea>().Owner.Rect;
            area.AnchorMin = new Vector2((1 - extension) / 2);
            area.AnchorMax = new Vector2((1 + extension) / 2);
            area.SizeDelta = default;
            area.Position = default;
        }
        return button is GameButton gameButton ? gameButton.Taps(isPlayer)
            : isPlayer ? button!.Clicked
            : Observable.Never<Unit>();
    }

    public static void AttachButtonBehaviour(
        Component target,
        Subject<Unit> onCompleteEvent,
        bool isPlayer,
        float extension = ExtensionScale,
        float interval = 0.3f
    ) => target.AsButton(isPlayer, extension, interval).Subscribe(onCompleteEvent.OnNext).AddTo(target);
}
