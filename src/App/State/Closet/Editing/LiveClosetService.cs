namespace Tesmira.Features;

/// <summary>Changes the look without the closet's window, and saves each change. Viewers see new items at once, and another look once it is saved.</summary>
public sealed class LiveClosetService(
    LiveService liveService,
    ClosetService closetService,
    LoadingCover loadingCover,
    ElasticMotionSyncService elasticMotionSyncService
)
{
    private readonly Subject<UserAvatar> _userAvatarChanged = new();

    /// <summary>Runs one change at a time: a new save would cancel a running one, and viewers would never get its look.</summary>
    private readonly AsyncLock _changing = new();

    /// <summary>Each look that was saved with new items, or switched to.</summary>
    public Observable<UserAvatar> OnUserAvatarChanged => _userAvatarChanged;

    /// <param name="failureText">What the user reads if the look can't be saved; null for the usual error.</param>
    public Task WearPartsSetList(IEnumerable<IPartsSetIdAndColor> items, CancellationToken cancellationToken, string? failureText = null) =>
        ChangeAndPublishAsync(() => TryOn(items), cancellationToken, failureText);

    /// <summary>Takes off what was only tried on, and saves the look with what was bought or won.</summary>
    public async Task WearAcquiredAsync(IEnumerable<IPartsSetIdAndColor> items, CancellationToken cancellationToken)
    {
        closetService.RestoreCurrentAvatar();
        await WearPartsSetList(items, cancellationToken, Localizer.GetString(Label.ShopBoughtNotWorn));
        closetService.BackupAllAvatar();
        closetService.ReNotifySelectedPartsSetsAndTextures();
    }

    public async Task<bool> SelectAvatarLook(int lookIndex, CancellationToken cancellationToken) =>
        closetService.SelectedId == lookIndex || await ChangeAndPublishAsync(() => closetService.SelectAvatarLook(lookIndex), cancellationToken);

    public void BackupAllAvatar() => closetService.BackupAllAvatar();

    public bool BackupCurrentAvatar() => closetService.BackupCurrentAvatar();

    /// <summary>False without a backup, and when the save fails.</summary>
    public async Task<bool> RestoreCurrentAvatar(CancellationToken cancellationToken) =>
        closetService.HasBackup && await ChangeAsync(() => closetService.RestoreCurrentAvatar(), cancellationToken) is not null;

    public async Task<bool> RestoreAvatar(AvatarPartsContainer look, CancellationToken cancellationToken) =>
        await ChangeAsync(() => closetService.RestoreAvatar(look), cancellationToken) is not null;

    /// <summary>Puts items on without saving them. Viewers see them too.</summary>
    public void TryOn(IEnumerable<IPartsSetIdAndColor> items)
    {
        closetService.SelectPartsSetListWithColor(items);
        SendEditedLook();
    }

    /// <summary>When the result is disposed, what was tried on meanwhile comes off, also for viewers.</summary>
    public IDisposable KeepEdits() => Disposable.Combine(closetService.KeepEdits(), Disposable.Create(SendEditedLook));

    public void SendCurrentAvatar(string? pumloId, UserAvatar? look)
    {
        if (liveService.IsOnAir && !string.IsNullOrEmpty(pumloId) && look is not null)
            elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(pumloId)?.SetCurrentAvatar(look);
    }

    private void SendEditedLook() => SendCurrentAvatar(liveService.MediaOwnerPumloId.Value, closetService.GetEditedAvatar());

    private async Task<bool> ChangeAndPublishAsync(Action change, CancellationToken cancellationToken, string? failureText = null)
    {
        if (await ChangeAsync(change, cancellationToken, failureText) is not { } saved)
            return false;
        _userAvatarChanged.OnNext(saved);
        return true;
    }

    /// <summary>Returns null after a failure; the saved look is then restored.</summary>
    private async Task<UserAvatar?> ChangeAsync(Action change, CancellationToken cancellationToken, string? failureText = null)
    {
        UserAvatar? saved = null;
        await _changing.RunAsync(
            async _ =>
            {
                var former = closetService.SelectedId;
                change();
                try
                {
                    // Only the user can break off the save: the end of a live or a window does not undo it.
                    saved = await loadingCover.ShowWhileAsync(giveUp => closetService.Save(giveUp, failureText), CancellationToken.None);
                }
                finally
                {
                    if (saved is null)
                        GoBackTo(former);
                }
            },
            cancellationToken
        );
        return saved;
    }

    /// <summary>Selects the former look again, also for viewers. After a lost response the servers may have the other one, so Cancel tells them too.</summary>
    private void GoBackTo(int look)
    {
        if (closetService.SelectedId != look)
        {
            closetService.SelectedId = look;
            closetService.Cancel();
        }
        if (liveService.IsOnAir)
            SendEditedLook();
    }
}
