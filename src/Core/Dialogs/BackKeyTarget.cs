namespace Tesmira.Core;

/// <summary>Something that the back key can close. <see cref="BackKey"/> chooses whose turn it is, so no window needs to know what lies over it.</summary>
public sealed class BackKeyTarget : Component
{
    private readonly Subject<Unit> _presses = new();

    /// <summary>While this returns false, the back key goes to the target behind.</summary>
    public Func<bool> IsReady { internal get; set; } = static () => true;

    public Observable<Unit> Presses => _presses;

    internal double OpenedAt { get; private set; }

    internal bool IsInDialog => Owner.GetAbove<ScreenTouchBlock>() != null;

    /// <summary>Debug windows lie over all windows too, even over those that opened later.</summary>
    internal bool IsOverWindows => IsInDialog || Owner.GetAbove<DebugMovableWindow>() != null;

    /// <summary>Whether any part of its close button is uncovered, so that a tap could reach it.</summary>
    internal bool IsReachable => Owner.Get<Button>() == null || Owner.IsInReach();

    internal void Press() => _presses.OnNext(Unit.Default);

    protected override void OnCreate() => BackKey.Listen();

    protected override void OnEnable() => OpenedAt = App.Time.UnscaledNow;
}
