namespace Tesmira.Features;

/// <summary>The signed-in user's looks and items, in step with the catalogue.</summary>
public sealed class UserAvatarService(
    AvatarRepository avatarRepository,
    PartsMasterService partsMasterService,
    ErrorHandler errorHandler,
    INativeInterfaceOutput host
) : IDisposable
{
    /// <summary>How many looks a user can have.</summary>
    public const int AvatarLookMax = 100;

    /// <summary>How many of them the closet offers.</summary>
    public const int AvatarLookMaxForCloset = 5;

    private readonly ReactiveProperty<IReadOnlyList<AvatarPartsContainer>?> _avatarPartsContainers = new();
    private readonly Subject<Unit> _saved = new();
    private readonly StaleReadGuard _changes = new();
    private readonly StoredLooks _stored = new(partsMasterService);
    private IDisposable? _subscription;
    private CancellationTokenSource? _saving;

    /// <summary>The looks as the closet edits them; null until looks and catalogue are both there.</summary>
    public ReadOnlyReactiveProperty<IReadOnlyList<AvatarPartsContainer>?> AvatarPartsContainers => _avatarPartsContainers;

    /// <summary>Emits when the servers have saved the looks.</summary>
    public Observable<Unit> Saved => _saved;

    /// <summary>The looks as they are saved, or are being saved again after a failure.</summary>
    public IReadOnlyList<UserAvatar> UserAvatars { get; private set; } = [];

    public IReadOnlyList<UserItem> UserItems { get; private set; } = [];

    /// <summary>The look that is worn: its index in the list.</summary>
    public int CurrentSelectId { get; private set; }

    /// <summary>Set to false after the content was replaced, so that everything is read again.</summary>
    public bool Initialized { get; set; }

    public void Initialize()
    {
        if (Initialized)
            return;
        Initialized = true;
        _subscription?.Dispose();
        _subscription = partsMasterService.MasterSubject.Subscribe(UpdateContainers);
        partsMasterService.LoadMasterData(false).Forget();
    }

    /// <summary>Fetches looks and items. A user without a look gets the default one; if the selected look is gone, the first is worn.</summary>
    public async Task<APIResponse> FetchUserAvatarsAsync(CancellationToken cancellationToken)
    {
        var response = await _changes.ReadAsync(avatarRepository.FetchUserAvatarsAsync, cancellationToken);
        if (!response.Ok)
            return response;
        var (current, avatars, items) = response.Result;
        avatars = _stored.Update(WithKeys(avatars), UserAvatars);
        var hasLook = avatars.Count > 0;
        UserAvatars = hasLook ? avatars : WithKeys(ClosetUtil.GetDefaultByOriginal(Original.F001));
        CurrentSelectId = hasLook ? current : 0;
        if (GetCurrentUserAvatar() is null)
            CurrentSelectId = 0;
        UserItems = items;
        partsMasterService.LoadMasterData(false).Forget();
        return response;
    }

    /// <summary>Fetches the looks and items again, for example after a prize was won. Nobody waits for it, so it retries silently.</summary>
    public Task RefreshAsync(CancellationToken cancellationToken) =>
        NetworkUtil.SilentRetryAsync(FetchUserAvatarsAsync, errorHandler, cancellationToken);

    public UserAvatar? GetCurrentUserAvatar() => UserAvatars.ElementAtOrDefault(CurrentSelectId);

    public Task<APIResponse> SelectAvatarAsync(int avatarId, CancellationToken cancellationToken) =>
        avatarRepository.SelectAvatarAsync(avatarId, cancellationToken);

    /// <summary>Saves what has changed of these looks. Cancels a save that is still running, whose changes this one repeats.</summary>
    public async Task<APIResponse<IReadOnlyList<UserAvatar>>> SaveAvatarsAsync(
        int currentId,
        IReadOnlyList<UserAvatar> avatars,
        CancellationToken cancellationToken
    )
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(CancellationTokenSourceHelper.Recreate(ref _saving), cancellationToken);
        return await SendAsync(currentId, avatars, end.Token);
    }

    /// <summary>
    /// Continues with these looks. If the servers may have others, such as after a lost response, these are saved there, and the
    /// save is retried until the servers accept or refuse it.
    /// </summary>
    public async Task ResyncAvatarsAsync(int currentId, IReadOnlyList<UserAvatar> avatars)
    {
        if (_stored.FindChanges(avatars).IsEmpty && currentId == CurrentSelectId)
            return;
        UserAvatars = avatars;
        CurrentSelectId = currentId;
        var replaced = CancellationTokenSourceHelper.Recreate(ref _saving);
        await NetworkUtil.RepeatUntilAsync(
            static response => response is { Ok: true } or { Error.HttpStatusCode: >= 400 and < 500 },
            () => SendAsync(currentId, avatars, replaced),
            replaced
        );
    }

    public Task<APIResponse> DeleteAvatar(int avatarId, CancellationToken cancellationToken) =>
        avatarRepository.DeleteAvatar(avatarId, cancellationToken);

    /// <summary>The look as the closet edits it. Items that are gone from the catalogue are left out.</summary>
    public static AvatarPartsContainer ContainerFromUserAvatarPartsSets(PartsMaster master, UserAvatar look)
    {
        var worn = look.PartsSets.Select(entry => (Entry: entry, Set: master.FindPartsSetById(entry.Id)!)).Where(pair => pair.Set != null).ToArray();
        var emotes = new List<SelectedAvatarEmote>();
        foreach (var (entry, set) in worn.Where(pair => pair.Set.CategoryEnum == PartsSetCategory.AvatarEmote))
            // An item may name several slots, such as "2,5"; it gets the first.
            if (int.TryParse(entry.GestureEmoteIndex?.Split(',')[0], out var slot))
                SelectedAvatarEmote.UpdateList(emotes, new SelectedAvatarEmote(slot, set.Id, set.Thumbnail));
        return new AvatarPartsContainer
        {
            Id = look.Id,
            Key = look.Key,
            Name = look.Name ?? "",
            SelectedPartsSets = [.. worn.Select(pair => pair.Set)],
            SelectedTextures =
            [
                .. worn.Where(pair => pair.Set.CategoryEnum != PartsSetCategory.AvatarEmote)
                    .Select(pair => new SelectedTexture(pair.Set.CategoryEnum, pair.Entry.Color, pair.Set.Id)),
            ],
            SelectedAvatarEmotes = emotes,
            SelectedAdjustedTransforms = [.. worn.Select(pair => pair.Entry.AdjustedTransform)],
            BaseBody = look.BaseBody ?? "",
            SelectedSkinColor = look.Skin,
            BustSize = look.BustSize,
            Tall = look.Tall,
        };
    }

    /// <summary>What is saved of a look, without its place and name. In which order things were put on makes no difference.</summary>
    public static string ContentOf(UserAvatar look) =>
        ServerJson.Write(look with { Id = 0, Key = "", Name = "", PartsSets = [.. look.PartsSets.OrderBy(static set => set.Id)] });

    /// <summary>Repairs a look whose colours or body no longer fit its items, and reports that to the host.</summary>
    public void FixUnavailableAvatar(PartsMaster master, UserAvatar look)
    {
        var body = Original.F001;
        foreach (var worn in look.PartsSets)
        {
            if (master.FindPartsSetById(worn.Id) is not { } set)
                continue;
            if (string.IsNullOrEmpty(worn.Texture) && set.CategoryEnum != PartsSetCategory.AvatarEmote)
            {
                var color = set.GetSelectColorFirstAvailable()?.TextureName ?? SelectColor.DefaultCustomColorTextureName;
                ReportFixed($"{worn.Id}", worn.Texture, color);
                worn.Texture = color;
            }
            if (OriginalUtil.Estimate(set.CodeName) == Original.M001)
                body = Original.M001;
        }
        if (look.BaseBody == body.ToString())
            return;
        ReportFixed("base_body", look.BaseBody, body.ToString());
        look.BaseBody = body.ToString();
    }

    public async Task FixUnavailableAvatarAsync(UserAvatar look, CancellationToken cancellationToken) =>
        FixUnavailableAvatar(await partsMasterService.WaitLoadMasterAsync(cancellationToken), look);

    /// <summary>The look's items that may not be shown outside of the app.</summary>
    public async Task<IReadOnlyList<PartsSet>> GetRestrictIpPartsSetListAsync(UserAvatar look, CancellationToken cancellationToken)
    {
        var master = await partsMasterService.WaitLoadMasterAsync(cancellationToken);
        return [.. look.PartsSets.Select(worn => master.FindPartsSetById(worn.Id)).OfType<PartsSet>().Where(set => !set.ExternalUse)];
    }

    /// <summary>Lets a developer choose from all items, or from all that are published, after reloading the catalogue.</summary>
    /// <returns>False when the catalogue could not be reloaded.</returns>
    public async Task<bool> AcquireAllItemsForDebug(bool isAll)
    {
        var before = partsMasterService.Master;
        partsMasterService.SetRequireAll(isAll);
        await partsMasterService.LoadMasterData(force: true);
        if (ReferenceEquals(partsMasterService.Master, before))
            return false;
        partsMasterService.Master?.AcquireItems(isAll);
        _avatarPartsContainers.OnNext(_avatarPartsContainers.Value);
        return true;
    }

    public void Dispose() => _subscription?.Dispose();

    private async Task<APIResponse<IReadOnlyList<UserAvatar>>> SendAsync(
        int currentId,
        IReadOnlyList<UserAvatar> avatars,
        CancellationToken cancellationToken
    )
    {
        var changes = _stored.FindChanges(avatars);
        _stored.Doubt(changes);
        var response = await _changes.ChangeAsync(cancel => avatarRepository.SaveAvatars(avatars, currentId, changes, cancel), cancellationToken);
        if (!response.Ok)
            return response;
        UserAvatars = WithKeys(response.Result);
        _stored.Set(UserAvatars);
        // Another program of this user may have added or deleted looks before it.
        CurrentSelectId = Math.Max(0, UserAvatars.ToList().FindIndex(look => look.Key == avatars[currentId].Key));
        _saved.OnNext(Unit.Default);
        return response;
    }

    /// <summary>Marks the user's own items in the catalogue, in place of those that a gacha or shop offered.</summary>
    public void MarkOwnItems() => partsMasterService.Master?.ApplyUserAcquiredStatus(UserItems);

    /// <summary>For default looks, and from servers that don't know keys.</summary>
    private static IReadOnlyList<UserAvatar> WithKeys(IEnumerable<UserAvatar> looks) =>
        [.. looks.Select(static look => look.Key == "" ? look with { Key = UserAvatar.NewKey() } : look)];

    private void UpdateContainers(PartsMaster master)
    {
        if (UserAvatars.Count == 0)
            return;
        MarkOwnItems();
        foreach (var look in UserAvatars)
            FixUnavailableAvatar(master, look);
        _avatarPartsContainers.Value = [.. UserAvatars.Select(look => ContainerFromUserAvatarPartsSets(master, look))];
    }

    private void ReportFixed(string name, string? before, string now) =>
        host.SendEvent(NativeEventSystemEventLog.MakeErrorItemUnavailableUserAvatar(name, before, now));
}
