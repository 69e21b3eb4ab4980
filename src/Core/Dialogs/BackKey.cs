namespace Tesmira.Core;

/// <summary>Sends each press of the back key to one target: of those that a finger could reach, to the one that opened last.</summary>
internal sealed class BackKey
{
    private static readonly AppLocal<BackKey> Here = new(static () => new BackKey());
    private BackKeyTarget? _frontAtPress;
    private double _pressedAt;

    /// <summary>If something opens between a press and its effect, the press closes neither it nor what lies behind.</summary>
    private BackKey() =>
        BackKeyHelper
            .DebouncedPresses(RememberFront)
            .Subscribe(_ =>
            {
                if (Front is { } front && WasOpenAtPress(front))
                    front.Press();
            });

    public static BackKeyTarget? Front =>
        App
            .Scene.GetAll<BackKeyTarget>()
            .Where(static target => target.IsReady())
            .OrderBy(static target => target.IsReachable)
            .ThenBy(static target => target.IsDebugWindow)
            .ThenBy(static target => target.OpenedAt)
            .LastOrDefault();

    /// <summary>Starts listening when the first target is created.</summary>
    public static void Listen() => _ = Here.Value;

    private bool RememberFront()
    {
        _frontAtPress = Front;
        _pressedAt = App.Time.UnscaledNow;
        return _frontAtPress != null;
    }

    /// <summary>Also true for a target that had opened before the press, but was still too small to be seen.</summary>
    private bool WasOpenAtPress(BackKeyTarget front) =>
        _frontAtPress != null && (front == _frontAtPress || (front.OpenedAt > _frontAtPress.OpenedAt && front.OpenedAt < _pressedAt));
}
