namespace Tesmira.Core;

/// <summary>
/// The one cover for all waiting. It lies over the windows and below every dialog, and stays until the last who waits has let go.
/// The back key goes to the window beneath, which ends its work as it closes, unless the one who waits says otherwise.
/// </summary>
public sealed class LoadingCover(Container container, UIManager uiManager)
{
    /// <summary>Of the screen, from below: where one can go on, the bubble lies above the faces and what a game says in the middle.</summary>
    private const float HeightBesideWork = 0.665f;

    private readonly List<Wait> _waits = [];
    private SceneObject? _cover;

    public bool IsShown => _waits.Count > 0;

    /// <summary>Covers until the result is disposed.</summary>
    /// <param name="takesTouches">Where one can go on meanwhile, only the bubble is shown and touches pass.</param>
    /// <param name="canLeave">Without it the back key rests too: for what must not be left, such as a payment.</param>
    public IDisposable Hold(bool takesTouches = true, bool canLeave = true) => Add(new Wait(takesTouches, canLeave, null));

    /// <summary>Covers until the work ends, however it ends.</summary>
    public async Task<T> ShowWhileAsync<T>(Task<T> work, bool canLeave = true)
    {
        using var wait = Hold(canLeave: canLeave);
        return await work;
    }

    /// <summary>The same for work that can be given up: the back key cancels it, and the window stays.</summary>
    public async Task<T> ShowWhileAsync<T>(Func<CancellationToken, Task<T>> work, CancellationToken cancellationToken)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        using var wait = Add(new Wait(takesTouches: true, canLeave: false, end.Cancel));
        return await work(end.Token);
    }

    /// <summary>Nobody waits any more, whoever has not let go yet.</summary>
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
        var bubble = _cover.Find("Bubble")!.Rect;
        bubble.AnchorMin = new Vector2(0.5f, takesTouches ? 0.5f : HeightBesideWork);
        bubble.AnchorMax = bubble.AnchorMin;
    }

    private SceneObject MakeCover()
    {
        var cover = container.Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Common/LoadingCover")!, uiManager.CoverCanvas);
        var backKey = cover.Add<BackKeyTarget>();
        backKey.IsReady = () => _waits.Exists(static wait => !wait.CanLeave);
        backKey.Presses.Subscribe(_ => _waits.FindLast(static wait => !wait.CanLeave)?.GiveUp?.Invoke()).AddTo(cover);
        return cover;
    }

    /// <summary>Somebody who waits. Two who wait alike are two.</summary>
    private sealed class Wait(bool takesTouches, bool canLeave, Action? giveUp)
    {
        public bool TakesTouches => takesTouches;
        public bool CanLeave => canLeave;
        public Action? GiveUp => giveUp;
    }
}
