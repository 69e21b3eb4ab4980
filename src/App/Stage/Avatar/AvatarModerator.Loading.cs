using System.Text.Json;

namespace Tesmira.Features;

// Loading looks.
public sealed partial class AvatarModerator
{
    /// <summary>How long an avatar waits for its VRM file before it shows the look's items instead. Not for <see cref="AvatarType.Local"/>.</summary>
    private const float VrmTimeoutSeconds = 5;

    [Inject]
    private readonly VrmAvatarRepository _vrmAvatarRepository;

    [Inject]
    private readonly DebugVrmConfig _debugVrmConfig;

    private AvatarPartsWithInfo _latestLoadedParts;
    private CancellationTokenSource? _avatarCts;

    /// <summary>The saved look that is worn or loading, as JSON. The motion stream repeats looks, and the same one is not loaded again.</summary>
    private string? _wornLook;

    private readonly ReactiveProperty<bool> _isMissing = new();

    public AvatarLoadMode LoadMode { get; private set; }

    /// <summary>True while the request for what the user wears fails. It is repeated until it succeeds.</summary>
    public ReadOnlyReactiveProperty<bool> IsMissing => _isMissing;

    /// <summary>Applies from the next load on.</summary>
    public void ChangeLoadMode(AvatarLoadMode loadMode) => LoadMode = loadMode;

    /// <summary>Keeps <see cref="IsLoading"/> true until the result is disposed.</summary>
    public IDisposable WillReload() => _isLoading.Increment();

    public void CancelLoading() => CancellationTokenSourceHelper.SafeRelease(ref _avatarCts);

    public Task WaitLoadAsync(CancellationToken cancellationToken) => _isLoading.WaitOffAsync(cancellationToken);

    public Task<bool> WaitNextLoadFinishAsync(int milliSecondsTimeout, CancellationToken cancellationToken) =>
        WaitNextLoadFinishAsync(TimeSpan.FromMilliseconds(milliSecondsTimeout), cancellationToken);

    /// <summary>Waits for the end of a load that is already running or begins within the timeout. Returns whether there is an avatar then.</summary>
    public async Task<bool> WaitNextLoadFinishAsync(TimeSpan timeout, CancellationToken cancellationToken)
    {
        var begins = IsLoading.FirstAsync(static isLoading => isLoading, cancellationToken);
        if (!await begins.Within((float)timeout.TotalSeconds, cancellationToken))
            return false;
        await IsLoading.FirstAsync(static isLoading => !isLoading, cancellationToken);
        return Controller.Initialized.CurrentValue;
    }

    /// <summary>Starts a load and does not wait for it.</summary>
    public void ReloadAvatarDirect(UserAvatarOrParts userAvatarOrParts) =>
        ReloadAvatarDirectAsync(userAvatarOrParts, CancellationToken.None).Forget();

    /// <summary>Starts a load and does not wait for it.</summary>
    public void ReloadAvatarDirect(string ownerPumloId) => ReloadAvatarDirectAsync(ownerPumloId, CancellationToken.None).Forget();

    public Task ReloadAvatarDirectAsync(UserAvatarOrParts userAvatarOrParts, CancellationToken cancellationToken)
    {
        if (userAvatarOrParts.UserAvatar is { } look)
            return ReloadAvatarDirectAsync(look, cancellationToken);
        cancellationToken.ThrowIfCancellationRequested();
        return userAvatarOrParts.Parts.IsValid ? ReloadAvatarDirectAsync(userAvatarOrParts.Parts, cancellationToken) : Task.CompletedTask;
    }

    public Task ReloadAvatarDirectAsync(AvatarPartsWithInfo parts, CancellationToken cancellationToken) =>
        LoadAsync(cancel => LoadPartsAsync(parts, cancel), cancellationToken);

    public Task ReloadAvatarDirectAsync(UserAvatar userAvatar, CancellationToken cancellationToken) =>
        LoadAsync(cancel => LoadUserAvatarAsync(userAvatar, cancel), cancellationToken);

    /// <summary>
    /// Shows what the given user wears. If that cannot be fetched, this completes all the same, and the avatar is loaded later,
    /// unless another load begins or this one is cancelled by <see cref="CancelLoading"/>.
    /// </summary>
    public Task ReloadAvatarDirectAsync(string ownerPumloId, CancellationToken cancellationToken) =>
        LoadAsync(cancel => LoadOwnerAsync(ownerPumloId, cancel), cancellationToken);

    /// <summary>Loads again what was loaded last.</summary>
    public Task ReloadCurrentAvatarAsync(CancellationToken cancellationToken) =>
        ReloadAvatarDirectAsync(new UserAvatarOrParts(_latestLoadedParts), cancellationToken);

    private async Task LoadAsync(Func<CancellationToken, Task> load, CancellationToken cancellationToken)
    {
        using var loading = _isLoading.Increment();
        cancellationToken.ThrowIfCancellationRequested();
        var newest = CancellationTokenSourceHelper.Recreate(ref _avatarCts);
        using var either = CancellationTokenSource.CreateLinkedTokenSource(newest, cancellationToken);
        await load(either.Token);
    }

    private async Task LoadOwnerAsync(string ownerPumloId, CancellationToken cancellationToken)
    {
        ChangeOwner(ownerPumloId);
        // The program knows what its own user wears, and needs no request that might fail.
        if (ownerPumloId == _appDataHolder.PumloId && _userAvatarService.GetCurrentUserAvatar() is { } own)
        {
            await LoadUserAvatarAsync(own, cancellationToken);
            return;
        }
        var response = await _avatarRepository.GetAvatarAsync(ownerPumloId, cancellationToken);
        cancellationToken.ThrowIfCancellationRequested();
        if (response.Ok)
        {
            await LoadUserAvatarAsync(response.Result, cancellationToken);
            return;
        }
        _errorHandler.LogError(response);
        _isMissing.Value = true;
        LoadOwnerLaterAsync(ownerPumloId, _avatarCts!.Token).Forget();
    }

    /// <summary>Repeats a failed request without a dialog. Viewers would otherwise see an empty stage until the live ends.</summary>
    private async Task LoadOwnerLaterAsync(string ownerPumloId, CancellationToken untilNextLoad)
    {
        await NetworkUtil.PauseAsync(untilNextLoad);
        await LoadAsync(cancel => LoadOwnerAsync(ownerPumloId, cancel), CancellationToken.None);
    }

    private bool IsWorn(UserAvatarOrParts look) => look.UserAvatar is { } saved && JsonSerializer.Serialize(saved) == _wornLook;

    private async Task LoadUserAvatarAsync(UserAvatar userAvatar, CancellationToken cancellationToken)
    {
        var look = JsonSerializer.Serialize(userAvatar);
        var untilNextLoad = _avatarCts!.Token;
        var isLoaded = false;
        try
        {
            var master = await _partsMasterService.WaitLoadMasterAsync(userAvatar, cancellationToken);
            var missingItems = userAvatar.PartsSets.Where(worn => master.FindPartsSetById(worn.Id) is null).ToList();
            _userAvatarService.FixUnavailableAvatar(master, userAvatar);
            var parts = new AvatarPartsWithInfo(userAvatar.Name ?? "", userAvatar.Id, _partsMasterService.GetPartList(userAvatar));
            var loading = LoadPartsAsync(parts, cancellationToken);
            _wornLook = look;
            await loading;
            isLoaded = CharacterView is not null;
            if (missingItems.Count > 0)
                ReloadWithMissingItemsAsync(userAvatar, missingItems, untilNextLoad).Forget();
        }
        finally
        {
            if (!isLoaded && _wornLook == look)
                _wornLook = null;
        }
    }

    /// <summary>Loads the look again when the catalogue has its newest items. The motion stream's repeats of the same look are ignored.</summary>
    private async Task ReloadWithMissingItemsAsync(UserAvatar look, List<UserAvatarPartsSet> missingItems, CancellationToken untilNextLoad)
    {
        await _partsMasterService.MasterSubject.FirstAsync(
            next => missingItems.Exists(worn => next.FindPartsSetById(worn.Id) is not null),
            untilNextLoad
        );
        // Whoever holds the lock, to move or photograph the avatar, needs the current character.
        await _isLocked.WaitOffAsync(untilNextLoad);
        await LoadAsync(cancel => LoadUserAvatarAsync(look, cancel), CancellationToken.None);
    }

    private Task LoadPartsAsync(AvatarPartsWithInfo parts, CancellationToken cancellationToken)
    {
        _wornLook = null;
        _isMissing.Value = false;
        _latestLoadedParts = parts;
        if (LoadMode == AvatarLoadMode.Vrm || parts.IsSpecialVrmAvatar || _debugVrmConfig.ForceUseVrm)
            return LoadVrmAsync(parts, cancellationToken);
        return LoadFromItemsAsync(parts, cancellationToken);
    }

    private Task LoadFromItemsAsync(AvatarPartsWithInfo parts, CancellationToken cancellationToken) =>
        Loader.ReloadAvatarAsync(GetMergedParts(parts.Parts ?? []), forceReload: AvatarType != AvatarType.Local, cancellationToken);

    private async Task LoadVrmAsync(AvatarPartsWithInfo parts, CancellationToken cancellationToken)
    {
        if (AvatarType == AvatarType.Local)
        {
            var response = await FindVrmAsync(parts, cancellationToken);
            if (_errorHandler.Accepts(response))
            {
                await ShowVrmAsync(parts, response.Result, cancellationToken);
                return;
            }
        }
        var untilNextLoad = _avatarCts!.Token;
        var finding = NetworkUtil.SilentRetryAsync(cancel => FindVrmAsync(parts, cancel), _errorHandler, untilNextLoad);
        if (await finding.Within(VrmTimeoutSeconds, cancellationToken) && (await finding).Ok)
        {
            await ShowVrmAsync(parts, (await finding).Result, cancellationToken);
            return;
        }
        try
        {
            await LoadFromItemsAsync(parts, cancellationToken);
        }
        finally
        {
            // Only now: a file that arrives while the items are loading would cancel them, and with them the caller.
            ShowVrmLaterAsync(parts, finding, untilNextLoad).Forget();
        }
    }

    /// <summary>Shows the VRM file in place of the look's items when it has arrived and the avatar is not locked. Nobody waits for it, as it may never come.</summary>
    private async Task ShowVrmLaterAsync(AvatarPartsWithInfo parts, Task<APIResponse<VrmAvatarInfo>> finding, CancellationToken untilNextLoad)
    {
        var response = await finding;
        if (!response.Ok)
            return;
        await _isLocked.WaitOffAsync(untilNextLoad);
        using var loading = _isLoading.Increment();
        await ShowVrmAsync(parts, response.Result, untilNextLoad);
    }

    private Task<APIResponse<VrmAvatarInfo>> FindVrmAsync(AvatarPartsWithInfo parts, CancellationToken cancellationToken) =>
        _vrmAvatarRepository.FindVrmAsync(Controller.PumloId, parts, cancellationToken);

    /// <summary>Shows the VRM file, or the look's items if it cannot be read.</summary>
    private async Task ShowVrmAsync(AvatarPartsWithInfo parts, VrmAvatarInfo vrm, CancellationToken cancellationToken)
    {
        var isRead = true;
        try
        {
            if (vrm.IsValid)
                await Loader.ReloadAvatarAsync(parts.Parts ?? [], vrm, cancellationToken);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            isRead = false;
            App.Log.Warning($"The VRM file of a look cannot be shown: {error.Message}");
        }
        cancellationToken.ThrowIfCancellationRequested();
        // After a failure the visible character may still be another user's.
        if (!isRead || CharacterView is null)
            await LoadFromItemsAsync(parts, cancellationToken);
    }
}
