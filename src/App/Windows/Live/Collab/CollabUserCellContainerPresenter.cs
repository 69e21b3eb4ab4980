using static Tesmira.Features.CollabUserCellContainerView;

namespace Tesmira.Features;

/// <summary>Fills a menu's list of guests, and removes guests for the owner. Dispose it when the menu hides; it can be used again.</summary>
public sealed class CollabUserCellContainerPresenter(
    LiveService liveService,
    MediaRepository mediaRepository,
    NetworkImageCacheService networkImageCacheService,
    LoadingManager loadingManager,
    ErrorHandler errorHandler
) : IDisposable
{
    private readonly AsyncLock _kicking = new();
    private CollabUserCellContainerView? _view;
    private IReadOnlyList<CollabUser> _guests = [];
    private CancellationTokenSource? _cts;

    /// <summary>Cancelled when the menu hides.</summary>
    private CancellationToken UntilHidden
    {
        get
        {
            _cts ??= new CancellationTokenSource();
            return _cts.Token;
        }
    }

    public void SetView(CollabUserCellContainerView view) => _view = view;

    /// <param name="collabUsers">Null for those of the live.</param>
    public void UpdateCollabUser(IReadOnlyList<CollabUser>? collabUsers = null)
    {
        if (_view == null)
            return;
        _guests = liveService.CollabAvailable.Value ? collabUsers ?? liveService.CollabUsers : [];
        _view.SetCollabUserContainerState(
            !liveService.CollabAvailable.Value ? State.CollabOff
            : _guests.Count == 0 ? State.Empty
            : State.Exist
        );
        _view.RemoveUnnecessaryCollabUserCells(_guests);
        foreach (var guest in _guests)
        {
            _view.CreateCollabUserCellIfNeeded(guest, () => _kicking.TryRunAsync(_ => KickAsync(guest.PumloId), CancellationToken.None).Forget());
            if (!string.IsNullOrWhiteSpace(guest.IconUrl))
                LoadCollabUserIconAsync(guest, UntilHidden).Forget();
        }
    }

    public void SetActiveContainer(bool value)
    {
        if (_view != null)
            _view.Owner.Active = value;
    }

    public void SetViewStateEmpty()
    {
        if (_view != null)
            _view.SetCollabUserContainerState(State.Empty);
    }

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _cts);

    private async Task LoadCollabUserIconAsync(CollabUser guest, CancellationToken cancellationToken)
    {
        if (await networkImageCacheService.GetCacheAsync(guest.IconUrl, cancellationToken) is { } icon && _view != null)
            _view.SetCollabUserIcon(guest.PumloId, icon);
    }

    /// <summary>
    /// Removes one guest at a time: the next one moves up under the finger, and a second tap would remove them too. Not cancelled when the menu
    /// hides, because the owner wants the guest gone.
    /// </summary>
    private async Task KickAsync(string pumloId)
    {
        using var waiting = loadingManager.Hold();
        var response = await mediaRepository.UserKickCollabAsync(liveService.MediaId.Value, pumloId, CancellationToken.None);
        if (errorHandler.Accepts(response))
            UpdateCollabUser([.. _guests.Where(guest => guest.PumloId != pumloId)]);
    }
}
