namespace Tesmira.Core;

/// <summary>Sends each press of the back key to one target: of those that a finger could reach, to the one that opened last.</summary>
internal sealed class BackKey
{
    /// <summary>Whoever still clicks within this time may mean what the key has closed.</summary>
    private const double SecondsToNotice = 0.4;

    private static readonly AppLocal<BackKey> Here = new(static () => new BackKey());

    /// <summary>Null unless a press has yet to take effect.</summary>
    private BackKeyTarget? _frontAtPress;
    private double _pressedAt;

    /// <summary>What the latest press has closed: when that had opened, and when it closed.</summary>
    private (double OpenedAt, double ClosedAt)? _closed;

    private BackKey()
    {
        BackKeyHelper.DebouncedPresses(RememberFront).Subscribe(_ => Act());
        // Such as while a newcomer chooses an avatar, or something loads.
        BackKeyHelper.DebouncedPresses(static () => FrontToClose == null).Subscribe(static _ => App.Screen.TryLeaveFullScreen());
        // Whoever goes on with Enter means what the back key leaves.
        App.Input.Keys.Where(static press => press is { Key: Key.Enter, Repeated: false }).Subscribe(_ => Act());
    }

    public static BackKeyTarget? Front => FindFront(static _ => true);

    /// <summary>What the user has opened last, be it a window or something over it. Null if they only see the place where they are.</summary>
    public static BackKeyTarget? Opened => FindFront(static target => target.IsOpened) is { IsReachable: true } opened ? opened : null;

    /// <summary>Whoever closes what they have opened doesn't mean the call that rings meanwhile.</summary>
    public static BackKeyTarget? FrontToClose => FindFront(static target => target.IsOptional) is { IsReachable: true } call ? Opened ?? call : Front;

    /// <summary>Starts listening when the first target is created.</summary>
    public static void Listen() => _ = Here.Value;

    /// <inheritdoc cref="BackKeyHelper.IsLeaving"/>
    public static bool IsLeaving(SceneObject area) =>
        Here.Value._frontAtPress != null ? Here.Value._frontAtPress.IsIn(area) : Here.Value.HasJustUncovered(area);

    /// <summary>For whoever goes on before the latest press takes effect.</summary>
    public static void ActNow() => Here.Value.Act();

    public static void DropPress() => Here.Value._frontAtPress = null;

    private static BackKeyTarget? FindFront(Func<BackKeyTarget, bool> isMeant) =>
        App
            .Scene.GetAll<BackKeyTarget>()
            .Where(target => target.IsReady() && isMeant(target))
            .OrderBy(static target => target.IsReachable)
            .ThenBy(static target => target.IsDebugWindow)
            .ThenBy(static target => target.OpenedAt)
            .LastOrDefault();

    /// <summary>
    /// If something has opened since the press, the press closes neither it nor what lies behind. It leaves the full screen before it leaves a window.
    /// </summary>
    private void Act()
    {
        var frontAtPress = _frontAtPress;
        _frontAtPress = null;
        if (frontAtPress == null || FrontToClose is not { } front || !WasOpenAtPress(front, frontAtPress))
            return;
        if ((front.IsWindow || front.IsOfPlace) && App.Screen.TryLeaveFullScreen())
            return;
        var openedAt = front.OpenedAt;
        // The key may click a button, which must not refuse it as a click right after the press before.
        _closed = null;
        front.Press();
        _closed = (openedAt, App.Time.UnscaledNow);
    }

    /// <summary>Not for a question that the press has opened.</summary>
    private bool HasJustUncovered(SceneObject area) =>
        _closed is { } closed
        && App.Time.UnscaledNow - closed.ClosedAt < SecondsToNotice
        && area.GetAbove<BackKeyTarget>() is { } target
        && target.OpenedAt < closed.OpenedAt;

    private bool RememberFront()
    {
        _frontAtPress = FrontToClose;
        _pressedAt = App.Time.UnscaledNow;
        return _frontAtPress != null;
    }

    /// <summary>Also true for a target that had opened before the press, but was still too small to be seen.</summary>
    private bool WasOpenAtPress(BackKeyTarget front, BackKeyTarget frontAtPress) =>
        front == frontAtPress || (!front.IsOptional && front.OpenedAt > frontAtPress.OpenedAt && front.OpenedAt < _pressedAt);
}
