namespace Tesmira.Features;

// Saving, cancelling and the list of looks. Every failure goes to the error handler, and the method returns null or false.
public sealed partial class ClosetService
{
    private readonly Subject<int> _lookDeleted = new();
    private readonly List<int> _unsavedDeletions = [];

    /// <summary>A catalogue that arrives during a save, such as for a guest's new item, must not restore the old look.</summary>
    private readonly BooleanCounter _isSaving = new();

    /// <summary>Emits the former index of a deleted look once the deletion is saved: until then Cancel can restore it.</summary>
    public Observable<int> LookDeleted => _lookDeleted;

    /// <summary>The look as it is on screen.</summary>
    private AvatarPartsContainer EditedLook =>
        WithEmotes(_look.Value) with
        {
            Id = SelectedId,
            Key = AvatarPartsContainers![SelectedId].Key,
            Name = GetCurrentAvatarName(),
        };

    /// <summary>The look as it would be saved now.</summary>
    public UserAvatar GetEditedAvatar() => EditedLook.ToUserAvatar();

    public static List<UserAvatar> ConvertAvatarPartsContainersToUserAvatars(IEnumerable<AvatarPartsContainer> looks) =>
        [.. looks.Select(static look => look.ToUserAvatar())];

    /// <summary>Saves the edited look and makes it the one that is worn. Unless that succeeds, the saved look comes back.</summary>
    /// <param name="failureText">What the user reads if that fails; null for the usual error.</param>
    public async Task<UserAvatar?> Save(CancellationToken cancellationToken, string? failureText = null)
    {
        UserAvatar? saved = null;
        try
        {
            saved = await SaveKeepingEdits(cancellationToken, failureText);
            return saved;
        }
        finally
        {
            if (saved is null)
                Cancel();
        }
    }

    /// <summary>The same for a window, where the edits stay on screen after a failure, to be saved again.</summary>
    public async Task<UserAvatar?> SaveKeepingEdits(CancellationToken cancellationToken, string? failureText = null)
    {
        return await SaveAllAvatars(cancellationToken, failureText) is { } saved ? saved[SelectedId] : null;
    }

    /// <summary>Saves the edited look together with all others, as one call. After a failure the edits stay.</summary>
    public async Task<IReadOnlyList<UserAvatar>?> SaveAllAvatars(CancellationToken cancellationToken, string? failureText = null)
    {
        if (!BeginSaving())
            return null;
        var looks = LooksWithEdited();
        using var saving = _isSaving.Increment();
        if (await SendAsync(looks, SelectedId, cancellationToken, failureText) is not { } saved)
            return null;
        Take(saved);
        // The user may have left for a call during the save.
        App.UnsavedWork.TakeUp<UnsavedLook>();
        UpdateCatalogueFlags();
        return saved;
    }

    /// <summary>Drops the edits and returns to the saved looks at once. The servers are informed in the background.</summary>
    public void Cancel()
    {
        CancelWithoutSave(SelectedId);
        if (AvatarPartsContainers is { } looks)
            _userAvatarService.ResyncAvatarsAsync(SelectedId, ConvertAvatarPartsContainersToUserAvatars(looks)).Forget();
    }

    public void CancelWithoutSave(int lookId)
    {
        SaveLocalTriedOnPartsSetsIfNeeded();
        if (AvatarPartsContainers is { } looks)
            Edit(looks, lookId);
    }

    public void CancelFromGachaAndShopTryingOn()
    {
        CancelWithoutSave(SelectedId);
        CustomMode.Value = new ClosetCustomMode();
    }

    /// <summary>Adds a copy of the saved look and selects it.</summary>
    public async Task<bool> AddAvatarLook(int lookIndex, CancellationToken cancellationToken) =>
        WithAdded(lookIndex) is { } looks && await SendAsync(looks, lookIndex, cancellationToken) is { } saved && Edit(saved);

    public bool AddAvatarLookWithoutSave(int lookIndex) => WithAdded(lookIndex) is { } looks && Edit(looks, lookIndex);

    /// <summary>Deletes the look and selects the one before it. The only remaining look can't be deleted.</summary>
    public async Task<bool> DeleteCurrentAvatarLook(CancellationToken cancellationToken)
    {
        var deleted = SelectedId;
        var next = Math.Max(0, SelectedId - 1);
        if (WithoutCurrent() is not { } looks || await SendAsync(looks, next, cancellationToken) is not { } saved)
            return false;
        Edit(saved);
        _lookDeleted.OnNext(deleted);
        return true;
    }

    public bool DeleteCurrentAvatarLookWithoutSave()
    {
        if (WithoutCurrent() is not { } looks)
            return false;
        _unsavedDeletions.Add(SelectedId);
        return Edit(looks, Math.Max(0, SelectedId - 1));
    }

    /// <summary>Edits another look. The server is informed by the next save or cancel.</summary>
    public void SelectAvatarLook(int lookIndex)
    {
        if (AvatarPartsContainers is { } looks && lookIndex != SelectedId)
            Edit(looks, lookIndex);
    }

    /// <summary>Continues with the looks that the servers have after a save. Another program of this user may have changed some.</summary>
    private void Take(IReadOnlyList<UserAvatar> saved)
    {
        AvatarPartsContainers = [.. saved.Select(look => UserAvatarService.ContainerFromUserAvatarPartsSets(Master, look))];
        SelectedId = _userAvatarService.CurrentSelectId;
    }

    private bool Edit(IReadOnlyList<UserAvatar> saved)
    {
        Take(saved);
        return Edit(AvatarPartsContainers!, SelectedId);
    }

    private bool Edit(IReadOnlyList<AvatarPartsContainer> looks, int id)
    {
        if (looks.ElementAtOrDefault(id) is not { } look)
            return false;
        AvatarPartsContainers = looks;
        SelectedId = id;
        RestoreAvatar(look);
        return true;
    }

    private List<AvatarPartsContainer> LooksWithEdited() => [.. AvatarPartsContainers!.Select(look => look.Id == SelectedId ? EditedLook : look)];

    private List<AvatarPartsContainer>? WithAdded(int lookIndex) =>
        AvatarPartsContainers is { } looks && lookIndex < UserAvatarService.AvatarLookMax
            ? [.. looks.Append(NewLook(lookIndex, looks[SelectedId])).OrderBy(static look => look.Id)]
            : null;

    private static AvatarPartsContainer NewLook(int id, AvatarPartsContainer content) =>
        content with
        {
            Id = id,
            Key = UserAvatar.NewKey(),
            Name = UnnamedLook,
        };

    private List<AvatarPartsContainer>? WithoutCurrent() =>
        AvatarPartsContainers is { Count: > 1 } looks
            ? [.. looks.Where(look => look.Id != SelectedId).Select(static (look, id) => look with { Id = id })]
            : null;

    private async Task<IReadOnlyList<UserAvatar>?> SendAsync(
        IReadOnlyList<AvatarPartsContainer> looks,
        int current,
        CancellationToken cancellationToken,
        string? failureText = null
    )
    {
        var response = await _userAvatarService.SaveAvatarsAsync(current, ConvertAvatarPartsContainersToUserAvatars(looks), cancellationToken);
        if (!response.Ok)
        {
            _errorHandler.ThrowError(
                failureText is null ? response.Error : response.Error with { Message = failureText, ShowType = ShowType.Message }
            );
            return null;
        }
        _unsavedDeletions.ForEach(_lookDeleted.OnNext);
        _unsavedDeletions.Clear();
        return response.Result;
    }

    /// <summary>Only worn items are saved, so the emotes of the circle are added, including the default ones.</summary>
    private AvatarPartsContainer WithEmotes(AvatarPartsContainer look)
    {
        var emotes = FillEmoteSlots(look.SelectedAvatarEmotes);
        var items = emotes.Select(emote => Master.FindPartsSetById(emote.PartsSetId)).OfType<PartsSet>();
        return look with
        {
            SelectedAvatarEmotes = emotes,
            SelectedPartsSets = [.. look.SelectedPartsSets.Concat(items).DistinctBy(static set => set.Id)],
        };
    }

    private bool BeginSaving()
    {
        SaveLocalTriedOnPartsSetsIfNeeded();
        if (AvatarPartsContainers is not null)
            return true;
        _errorHandler.ThrowClientError(
            ClientErrorCode.NetworkError,
            Localizer.GetString(Label.ServerErrorNetworkError),
            "_avatarPartsContainers is null, maybe FetchUserAvatar or GetMasterAvatar has failed",
            ShowType.CodeAndMessage
        );
        return false;
    }
}
