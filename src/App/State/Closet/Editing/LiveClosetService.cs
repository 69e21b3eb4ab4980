namespace Tesmira.Features;

/// <summary>Changes the look without the closet's window. Each change is saved, and viewers see it when it is.</summary>
public sealed class LiveClosetService(
    AppDataHolder appDataHolder,
    LiveService liveService,
    ClosetService closetService,
    LoadingCover loadingCover,
    ElasticMotionSyncService elasticMotionSyncService
)
{
    private readonly Subject<UserAvatar> _userAvatarChanged = new();

    /// <summary>Each look that was saved with new items, or switched to.</summary>
    public Observable<UserAvatar> OnUserAvatarChanged => _userAvatarChanged;

    public Task WearPartsSetList(IEnumerable<IPartsSetIdAndColor> items, CancellationToken cancellationToken)
    {
        closetService.SelectPartsSetListWithColor(items);
        return SaveAndPublishAsync(cancellationToken);
    }

    public async Task<bool> SelectAvatarLook(int lookIndex, CancellationToken cancellationToken)
    {
        var before = closetService.SelectedId;
        if (before == lookIndex)
            return true;
        closetService.SelectAvatarLook(lookIndex);
        var isSaved = await SaveAndPublishAsync(cancellationToken);
        if (!isSaved)
            closetService.SelectAvatarLook(before);
        return isSaved;
    }

    public void BackupAllAvatar() => closetService.BackupAllAvatar();

    public bool BackupCurrentAvatar() => closetService.BackupCurrentAvatar();

    /// <summary>False without a backup, and when the save fails.</summary>
    public async Task<bool> RestoreCurrentAvatar(CancellationToken cancellationToken) =>
        closetService.RestoreCurrentAvatar() && await SaveAndNotifyCurrentAvatarAsync(cancellationToken) is not null;

    public async Task<bool> RestoreAvatar(AvatarPartsContainer look, CancellationToken cancellationToken)
    {
        closetService.RestoreAvatar(look);
        return await SaveAndNotifyCurrentAvatarAsync(cancellationToken) is not null;
    }

    /// <summary>Null after a failure, which brings the saved look back.</summary>
    public async Task<UserAvatar?> SaveAndNotifyCurrentAvatarAsync(CancellationToken cancellationToken)
    {
        var saved = await loadingCover.ShowWhileAsync(closetService.Save, cancellationToken);
        SendCurrentAvatar(appDataHolder.PumloId, saved);
        return saved;
    }

    public void SendCurrentAvatar(string? pumloId, UserAvatar? look)
    {
        if (liveService.IsOnAir && !string.IsNullOrEmpty(pumloId) && look is not null)
            elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(pumloId)?.SetCurrentAvatar(look);
    }

    private async Task<bool> SaveAndPublishAsync(CancellationToken cancellationToken)
    {
        if (await SaveAndNotifyCurrentAvatarAsync(cancellationToken) is not { } saved)
            return false;
        _userAvatarChanged.OnNext(saved);
        return true;
    }
}
