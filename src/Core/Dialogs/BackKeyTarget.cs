namespace Tesmira.Core;

/// <summary>Something that the back key can close. <see cref="BackKey"/> chooses whose turn it is, so no window needs to know what lies over it.</summary>
public sealed class BackKeyTarget : Component
{
    private readonly Subject<Unit> _presses = new();

    /// <summary>While it is not, the key goes to what lies behind.</summary>
    public Func<bool> IsReady { internal get; set; } = static () => true;

    public Observable<Unit> Presses => _presses;

    internal double OpenedAt { get; private set; }

    internal bool IsOfDialog => Owner.GetAbove<ScreenTouchBlock>() != null;

    /// <summary>So does a developer's tool, which can be older than the window below it.</summary>
    internal bool IsOverWindows => IsOfDialog || Owner.GetAbove<DebugMovableWindow>() != null;

    /// <summary>Whether a tap could reach any of the button that closes it.</summary>
    internal bool IsInSight => Owner.Get<Button>() == null || Owner.IsInReach();

    internal void Press() => _presses.OnNext(Unit.Default);

    protected override void OnCreate() => BackKey.Listen();

    protected override void OnEnable() => OpenedAt = App.Time.UnscaledNow;
}
