namespace Tesmira.Core;

/// <summary>
/// The loading cover that all windows share. It lies over the windows and below every dialog, and stays until every hold is disposed.
/// The back key goes to the window beneath, which cancels its work as it closes, unless a hold says otherwise.
/// </summary>
public sealed class LoadingCover(Container container, UIManager uiManager)
{
    /// <summary>Whoever has waited for so long may believe that it hangs. The template's note comes then, too.</summary>
    private const double LongWaitSeconds = 5;

    private readonly List<Wait> _waits = [];
    private SceneObject? _cover;

    public bool IsShown => _waits.Count > 0;

    private static bool HasSplash => App.Scene.GetAll<IShowsWait>().Any(static other => other.FillsWindow);

    /// <summary>Covers until the result is disposed.</summary>
    /// <param name="takesTouches">False if the user can continue meanwhile: only a tab at the upper edge is shown, and touches pass through.</param>
    /// <param name="canLeave">False blocks the back key too, for work that must not be interrupted, such as a payment.</param>
    public IDisposable Hold(bool takesTouches = true, bool canLeave = true) => Add(new Wait(takesTouches, canLeave, null));

    /// <summary>Covers until the work completes, fails or is cancelled.</summary>
    public async Task<T> ShowWhileAsync<T>(Task<T> work, bool canLeave = true)
    {
        using var wait = Hold(canLeave: canLeave);
        return await work;
    }

    /// <summary>
    /// The same for work that can be cancelled: the back key does that, and the window stays open. It does nothing until the wait is long and a note
    /// names it, or a hasty press would undo what the user has just confirmed.
    /// </summary>
    public async Task<T> ShowWhileAsync<T>(Func<CancellationToken, Task<T>> work, CancellationToken cancellationToken)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        using var wait = Add(new Wait(takesTouches: true, canLeave: false, end.Cancel));
        return await work(end.Token);
    }

    /// <summary>Hides the cover, even if some holds aren't disposed yet.</summary>
    public void Clear()
    {
        _waits.Clear();
        Apply();
    }

    private IDisposable Add(Wait wait)
    {
        _waits.Add(wait);
        if (_cover == null)
            _cover = MakeCover();
        Apply();
        return Disposable.Create(() =>
        {
            _waits.Remove(wait);
            Apply();
        });
    }

    private void Apply()
    {
        if (_cover == null)
            return;
        var takesTouches = _waits.Exists(static wait => wait.TakesTouches);
        _cover.Active = IsShown;
        _cover.Require<CanvasGroup>().TakesTouches = takesTouches;
        _cover.Find("Bubble")!.Active = takesTouches;
        _cover.Find("Tab")!.Active = !takesTouches && !HasSplash;
    }

    private SceneObject MakeCover()
    {
        var cover = container.Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Common/LoadingCover")!, uiManager.CoverCanvas);
        var backKey = cover.Add<BackKeyTarget>();
        backKey.IsReady = () => _waits.Exists(static wait => !wait.CanLeave);
        backKey.Presses.Subscribe(_ => FindCancel()?.Invoke()).AddTo(cover);
        App.Frame.Watch(() => FindCancel() is not null).Subscribe(canCancel => cover.Find("Leave")!.Active = canCancel).AddTo(cover);
        App.Frame.Watch(static () => HasSplash).Subscribe(_ => Apply()).AddTo(cover);
        return cover;
    }

    /// <summary>Cancels the latest work that keeps the back key from the window beneath. Null while that can't be cancelled, or not yet.</summary>
    private Action? FindCancel() =>
        _waits.FindLast(static wait => !wait.CanLeave) is { } wait && App.Time.UnscaledNow - wait.StartedAt >= LongWaitSeconds ? wait.Cancel : null;

    /// <summary>One hold. A class and not a record, so that the list can tell equal holds apart.</summary>
    private sealed class Wait(bool takesTouches, bool canLeave, Action? cancel)
    {
        public bool TakesTouches => takesTouches;
        public bool CanLeave => canLeave;
        public Action? Cancel => cancel;
        public double StartedAt { get; } = App.Time.UnscaledNow;
    }
}
