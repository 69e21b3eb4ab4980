namespace Tesmira.Core;

/// <summary>Gives each press of the back key to one thing: what lies over all windows comes first, then what is in sight, then whatever opened last.</summary>
internal sealed class BackKey
{
    private static readonly AppLocal<BackKey> Here = new(static () => new BackKey());
    private BackKeyTarget? _meant;
    private double _pressedAt;

    /// <summary>What opens between a press and its effect was not meant, and keeps what lies behind from it too.</summary>
    private BackKey() =>
        BackKeyHelper
            .PressesBegunWhile(NoteFront)
            .Subscribe(_ =>
            {
                if (Front is { } front && WasMeant(front))
                    front.Press();
            });

    public static BackKeyTarget? Front =>
        App
            .Scene.GetAll<BackKeyTarget>()
            .Where(static target => target.IsReady())
            .OrderBy(static target => target.IsOverWindows)
            .ThenBy(static target => target.IsInSight)
            .ThenBy(static target => target.OpenedAt)
            .LastOrDefault();

    /// <summary>Begins with the first thing that can be closed.</summary>
    public static void Listen() => _ = Here.Value;

    private bool NoteFront()
    {
        _meant = Front;
        _pressedAt = App.Time.UnscaledNow;
        return _meant != null;
    }

    /// <summary>So was what had opened before, but was still too small to be seen.</summary>
    private bool WasMeant(BackKeyTarget front) =>
        _meant != null && (front == _meant || (front.OpenedAt > _meant.OpenedAt && front.OpenedAt < _pressedAt));
}
