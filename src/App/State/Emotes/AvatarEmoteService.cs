namespace Tesmira.Features;

/// <summary>Keeps the emotes that the user has chosen loaded, so that none has to be waited for.</summary>
public sealed class AvatarEmoteService(ClosetService closetService, AvatarEmoteLoader avatarEmoteLoader) : IDisposable
{
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly Subject<Unit> _updated = new();
    private IReadOnlyList<AvatarEmoteContainer> _containers = [];
    private IDisposable? _subscription;
    private CancellationTokenSource? _updateCts;

    /// <summary>Whether emotes are offered at all; games and rooms turn it off.</summary>
    public ReactiveProperty<bool> IsActive { get; } = new(true);

    /// <summary>Emits when the chosen emotes have been loaded.</summary>
    public Observable<Unit> OnUpdated => _updated;

    public void Initialize()
    {
        Stop();
        _subscription = closetService.SelectedAvatarEmotes.Subscribe(selected =>
            UpdateAsync(selected, CancellationTokenSourceHelper.Recreate(ref _updateCts)).Forget()
        );
    }

    public void Release()
    {
        Stop();
        _containers = [];
        _unLoader.UnloadAll();
    }

    public IReadOnlyList<AvatarEmoteContainer> GetSelectAvatarEmoteContainers() => _containers;

    /// <summary>The emote in a slot; null when it cannot be played, or not yet: after a change the previous ones are still here.</summary>
    public AvatarEmoteContainer? GetAvatarEmoteContainerBySlotIndex(int index) =>
        _containers.FirstOrDefault(container =>
            container.SlotIndex == index
            && container.IsActiveEmote
            && container.AvatarEmote.PartsSetId == closetService.SelectedAvatarEmotes.CurrentValue[index].PartsSetId
        );

    public AvatarEmote CreateAvatarEmote(PartsSet partsSet) => avatarEmoteLoader.CreateAvatarEmote(-1, partsSet);

    public Task<AvatarEmoteContainer?> CreateAvatarEmoteContainerAsync(SelectedAvatarEmote selected, CancellationToken cancellationToken) =>
        avatarEmoteLoader.CreateAvatarEmoteContainerAsync(selected, _unLoader, cancellationToken);

    public Task<AvatarEmoteContainer> CreateAvatarEmoteContainerAsync(int slotIndex, PartsSet partsSet, CancellationToken cancellationToken) =>
        avatarEmoteLoader.CreateAvatarEmoteContainerAsync(slotIndex, partsSet, _unLoader, cancellationToken);

    public Task<AvatarEmoteContainer> CreateAvatarEmoteContainerAsync(AvatarEmote avatarEmote, CancellationToken cancellationToken) =>
        avatarEmoteLoader.CreateAvatarEmoteContainerAsync(avatarEmote, _unLoader, cancellationToken);

    public void Dispose() => Stop();

    private void Stop()
    {
        _subscription?.Dispose();
        CancellationTokenSourceHelper.SafeRelease(ref _updateCts);
    }

    private async Task UpdateAsync(IReadOnlyList<SelectedAvatarEmote> selected, CancellationToken cancellationToken)
    {
        var found = await Task.WhenAll(selected.Select(entry => avatarEmoteLoader.CreatAvatarEmoteAsync(entry, cancellationToken)));
        var emotes = found.OfType<AvatarEmote>().ToList();
        if (emotes.Count == 0)
            return;
        // Emotes that can't be played, since a file was missing, are loaded again.
        var areAllPlayable = _containers.All(static container => container.IsActiveEmote);
        var containers =
            areAllPlayable && emotes.SequenceEqual(_containers.Select(static container => container.AvatarEmote))
                ? _containers
                : await Task.WhenAll(emotes.Select(emote => CreateAvatarEmoteContainerAsync(emote, cancellationToken)));
        cancellationToken.ThrowIfCancellationRequested();
        _containers = containers;
        _updated.OnNext(Unit.Default);
    }
}
