namespace Tesmira.Core;

/// <summary>
/// Something that the back key can close. One press is for one of them: dialogs come first, then whatever opened last. So no window needs to
/// know what may have opened over it.
/// </summary>
public sealed class BackKeyTarget : Component
{
    private readonly Subject<Unit> _presses = new();
    private double _openedAt;

    /// <summary>While it is not, the key goes to what opened before.</summary>
    public Func<bool> IsReady { private get; set; } = static () => true;

    public Observable<Unit> Presses => _presses;

    internal static BackKeyTarget? Front =>
        App
            .Scene.GetAll<BackKeyTarget>()
            .Where(static target => target.IsReady())
            .OrderBy(static target => target.IsOfDialog)
            .ThenBy(static target => target._openedAt)
            .LastOrDefault();

    private bool IsOfDialog => Owner.GetAbove<ScreenTouchBlock>() != null;

    /// <summary>What opens between a press and its effect was not meant, and keeps what lies below from it too.</summary>
    protected override void OnCreate() =>
        BackKeyHelper.PressesBegunWhile(() => Front == this).Where(_ => Front == this).Subscribe(_presses.OnNext).AddTo(this);

    protected override void OnEnable() => _openedAt = App.Time.UnscaledNow;
}
