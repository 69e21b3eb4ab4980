namespace Tesmira.Core;

/// <summary>
/// The one cover for all waiting. Nobody counts: it is shown as the last caller wished. Errors put it aside while they are shown.
/// </summary>
public sealed class LoadingCover(Container container, UIManager uiManager)
{
    private SceneObject? _cover;
    private SceneObject? _parent;
    private bool _isWanted;
    private bool _isSuspended;
    private bool _takesTouches;

    public bool IsShown => _isWanted && !_isSuspended;

    public void Show() => Show(null);

    /// <param name="specificParent">Where the cover lies, if it has to be made; null is the overlay canvas.</param>
    public void Show(SceneObject? specificParent)
    {
        _parent = specificParent;
        SetShowStatus(true);
    }

    public void Hide() => SetShowStatus(false);

    /// <summary>Covers until the work ends, however it ends: the back key may have closed the window that began it.</summary>
    public async Task<T> ShowWhileAsync<T>(Task<T> work)
    {
        Show();
        try
        {
            return await work;
        }
        finally
        {
            Hide();
        }
    }

    public void SetShowStatus(bool show) => SetShowStatus(show, takesTouches: true);

    /// <summary>Where one can go on while something is awaited, only the bubble is shown and touches pass.</summary>
    public void SetShowStatus(bool show, bool takesTouches)
    {
        _takesTouches = takesTouches;
        Apply(show, _isSuspended);
    }

    public void Suspend() => Apply(_isWanted, isSuspended: true);

    public void Resume() => Apply(_isWanted, isSuspended: false);

    public void Clear() => Apply(isWanted: false, isSuspended: false);

    private void Apply(bool isWanted, bool isSuspended)
    {
        _isWanted = isWanted;
        _isSuspended = isSuspended;
        if (_cover == null && IsShown)
            _cover = container.Instantiate(
                App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Common/LoadingCover")!,
                _parent != null ? _parent : uiManager.OverlayCanvas
            );
        if (_cover == null)
            return;
        _cover.Active = IsShown;
        _cover.Require<CanvasGroup>().TakesTouches = _takesTouches;
    }
}
