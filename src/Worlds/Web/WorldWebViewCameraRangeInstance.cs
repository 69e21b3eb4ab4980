/*
 * Waits for the manager's setup and then repeats one update until its lifetime ends. Each update
 * reads the settings, sorts the active pages in range by distance, hides the rest and starts the
 * nearest within the limit. Hiding comes before starting, so that places are freed first.
 */
namespace Tesmira.Worlds;

/// <summary>Keeps the few pages open that are nearest to the camera. Larger ones open from further away.</summary>
public sealed class WorldWebViewCameraRangeInstance : Component
{
    [Authored]
    private readonly List<WorldWebViewCanvasInstanceHolder> _webViewList = [];

    /// <summary>Its entry in the settings.</summary>
    [Authored]
    private readonly int _id;

    [Inject]
    private readonly WorldWebViewManager _manager;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    private CameraRangeInstanceInfo _setting = new(AddRangeCanvasSize: 250000, UpdateIntervalSeconds: 1);

    internal static bool IsInRange(CameraRangeInstanceInfo setting, Vector2 canvasSize, float squaredDistance)
    {
        // The factor scales the squared threshold, so the reach grows with its root. At 250000, a
        // canvas of 1000 by 1000 gets factor 4 and opens from twice as far; one of 500 by 500 gets
        // 1, the minimum. A setting of 0 or less turns the scaling off.
        var factor = setting.AddRangeCanvasSize > 0 ? Math.Max(1, MathF.Round(canvasSize.X * canvasSize.Y / setting.AddRangeCanvasSize)) : 1;
        return factor * setting.LoadRangeThreshold * setting.LoadRangeThreshold > squaredDistance;
    }

    protected override void OnCreate() => RunAsync().Forget();

    private async Task RunAsync()
    {
        await _manager.WaitSetupAsync(Lifetime);
        while (true)
        {
            // Without an entry for this id, the last known setting stays in use, at first the
            // default.
            _setting = _manager.GetCameraRangeInstanceInfo(_id) ?? _setting;
            UpdateInstance();
            // The lower bound keeps an interval of 0 or less from running the loop without a
            // pause.
            await App.Frame.Delay(Math.Max(_setting.UpdateIntervalSeconds, 0.01f), Lifetime);
        }
    }

    /// <summary>Counts the started pages again in each update, so that a page that is slow to start is counted only once.</summary>
    private void UpdateInstance()
    {
        var camera = _cameraManager.CameraTransform.Position;
        var inRange = (
            from holder in _webViewList
            let squaredDistance = Vector3.DistanceSquared(holder.Owner.Position, camera)
            where holder.Owner.ActiveInScene && holder.Owner.HasRect && IsInRange(_setting, holder.Owner.Rect.Area.Size, squaredDistance)
            orderby squaredDistance
            select holder
        ).ToList();
        var nearest = inRange.Take(_setting.InstanceWebViewMax).ToList();
        // With a limit of 0 or less, nearest is empty. Pages in range are then left as they are
        // instead of being hidden, and none is started below.
        foreach (var holder in _webViewList.Except(_setting.InstanceWebViewMax > 0 ? nearest : inRange))
            holder.HideWebView();
        // A page that still counts as started after being hidden keeps its place. The result can
        // be negative, for which Take yields nothing.
        var free = _setting.InstanceWebViewMax - _webViewList.Count(static holder => holder.IsStarted);
        foreach (var holder in nearest.Where(static holder => !holder.IsStarted).Take(free))
            holder.EnsureStarted();
    }
}
