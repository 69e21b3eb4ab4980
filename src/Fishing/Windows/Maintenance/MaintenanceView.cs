/*
 * Draws the maintenance dialog and a count-down that is refreshed once a second.
 * ShowInMaintenanceDialog turns the dialog's close callback into a task that the caller awaits.
 * ShowRemainTime stores the moment the count-down ends, loads the label once and starts a timer,
 * whose Draw stops it when the time is up. Dispose cancels a load in progress and stops the timer.
 */
namespace Tesmira.Fishing;

/// <summary>The count-down to a maintenance, and its dialog.</summary>
public sealed class MaintenanceView(VodoResourceManager resourceManager, SoundManager soundManager, CommonDialog commonDialog) : IDisposable
{
    private readonly CancellationTokenSource _end = new();
    private readonly SerialDisposable _tick = new();
    private Task<SceneObject?>? _view;
    private double _startsAt;

    /// <summary>Completes when the user has closed it; cancelled, it closes by itself.</summary>
    public async Task ShowInMaintenanceDialog(string title, string message, bool isOwner, CancellationToken cancel)
    {
        var buttons = isOwner ? DialogButtonPattern.OneButton : DialogButtonPattern.NoButton;
        var closed = new TaskCompletionSource();
        // Passed on twice, as the button's action and as the last argument. TrySetResult accepts a
        // second call without throwing.
        void Close() => closed.TrySetResult();
        var dialog = new DialogData(title, message, false, DialogShowPriority.Force, DialogSize.Middle, buttons, [Close], true, Close);
        // The registration is released when the method ends, so a token cancelled after a normal
        // close plays no sound here.
        using var sound = cancel.Register(() => soundManager.PlaySE(VodoSoundNames.SeButtonClose01));
        commonDialog.ShowDialog(dialog, cancel, "maintenance").Forget();
        await closed.Task.WaitAsync(cancel);
    }

    /// <summary>A time of zero hides the count-down.</summary>
    public async Task ShowRemainTime(TimeSpan remainTime)
    {
        // Stored before any wait, since Draw reads this field and not the argument: a newer time
        // counts even while the label is loading. With the clock at 100 and 90 seconds left it is
        // 190, and at 130 Draw shows 01:00.
        _startsAt = App.Time.UnscaledNow + remainTime.TotalSeconds;
        if (_view is null && remainTime <= TimeSpan.Zero)
            return;
        // The task is kept, not its result, so calls made during the load share one label.
        _view ??= LoadAsync();
        var view = await _view;
        // Assigning to the SerialDisposable disposes the previous timer, so repeated calls leave
        // one running. Its first tick comes at once.
        if (view != null)
            _tick.Disposable = Observable.Timer(TimeSpan.Zero, TimeSpan.FromSeconds(1)).Subscribe(_ => Draw(view));
    }

    public void Dispose()
    {
        _end.Cancel();
        _tick.Dispose();
    }

    private async Task<SceneObject?> LoadAsync()
    {
        await App.Frame.Until(() => resourceManager.InternalParentObject != null, _end.Token);
        return await resourceManager.InstantiatePrefabToInternal("Views/MaintenanceView", _end.Token);
    }

    private void Draw(SceneObject view)
    {
        var remaining = TimeSpan.FromSeconds(_startsAt - App.Time.UnscaledNow);
        view.GetBelow<TextGraphic>(inactiveToo: true)!.Text = $"{GameLocalizer.GetString("common_prefix_maintenance_countdown")}{remaining:mm\\:ss}";
        view.Active = remaining > TimeSpan.Zero;
        if (!view.Active)
            _tick.Disposable = null;
    }
}
