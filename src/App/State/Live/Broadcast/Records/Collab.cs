namespace Tesmira.Features;

/// <summary>The guests of a live, and those who want to be.</summary>
public sealed record Collab
{
    public IReadOnlyList<CollabUser> Guests { get; init; } = [];
    public IReadOnlyList<CollabRequest> Requests { get; init; } = [];
    public CollabWebSocket Websocket { get; init; } = new();

    /// <summary>0 for a live without guests.</summary>
    public int GuestsLimit { get; init; }

    /// <summary>The signed-in user's own state as a guest of this live.</summary>
    public CollabGuestState CollabGuestState { get; init; }

    public static Collab ToCollab(Api.LiveStatusGetResponse.Types.Media.Types.Collab? collab) =>
        collab is null
            ? new Collab()
            : new Collab
            {
                Guests = [.. collab.Guests.Select(static guest => new CollabUser(guest.PumloId, guest.Username, guest.IconUrl))],
                Requests =
                [
                    .. collab.Requests.Select(static request => new CollabRequest(request.PumloId, request.Username, request.IconUrl, request.Turn)),
                ],
                Websocket = new CollabWebSocket(collab.Websocket?.Url ?? ""),
                GuestsLimit = (int)collab.GuestsLimit,
                CollabGuestState = (CollabGuestState)collab.State,
            };
}

public enum CollabGuestState
{
    None,
    Apply,
    Join,
    Left,
}

public sealed record CollabWebSocket(string Url = "");

/// <summary>A guest on stage.</summary>
public sealed record CollabUser(string PumloId = "", string Nickname = "", string IconUrl = "");

/// <summary>Somebody who asks to be a guest. It stays the same request when they change their name or icon meanwhile.</summary>
/// <param name="Turn">Another one each time they ask. A request that is withdrawn and made again may never be missing from a status.</param>
public sealed record CollabRequest(string PumloId = "", string Nickname = "", string IconUrl = "", long Turn = 0)
{
    public bool Equals(CollabRequest? other) => (PumloId, Turn) == (other?.PumloId, other?.Turn);

    public override int GetHashCode() => HashCode.Combine(PumloId, Turn);
}
