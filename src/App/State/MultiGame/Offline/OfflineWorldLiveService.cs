/*
 * Holds the media given to SetOnAirMedia and publishes its owner, watch count and guests; for null
 * these become an empty id, 0 and an empty list.
 */
namespace Tesmira.Features;

/// <summary>Provides a world with a made-up live.</summary>
public sealed class OfflineWorldLiveService : IWorldLiveService
{
    private readonly ReactiveProperty<string?> _owner = new("");
    private readonly ReactiveProperty<int> _viewCount = new();
    private readonly Subject<IReadOnlyList<CollabUser>> _collabUsersChanged = new();

    public Media? OnAirMedia { get; private set; }
    public int MediaId => OnAirMedia?.MediaId ?? 0;
    public ReadOnlyReactiveProperty<string?> MediaOwnerPumloId => _owner;
    public ReadOnlyReactiveProperty<int> ViewCount => _viewCount;
    public IReadOnlyList<CollabUser> CollabUsers => OnAirMedia?.Collab.Guests ?? [];
    public Observable<IReadOnlyList<CollabUser>> CollabUsersChanged => _collabUsersChanged;

    public void SetOnAirMedia(Media? media)
    {
        OnAirMedia = media;
        _owner.Value = media?.OwnerStreamer.PumloId ?? "";
        _viewCount.Value = media?.WatchCount ?? 0;
        // Comes last, so that receivers find the owner and count updated. It emits even if the
        // guests are the same, whereas the two properties skip equal values.
        _collabUsersChanged.OnNext(CollabUsers);
    }
}
