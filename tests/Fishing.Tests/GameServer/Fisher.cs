/*
 * Acts as a player on a game server link, so that tests can fish in a few calls. The constructor
 * fetches a token and subscribes to the link, Connect logs in, and from then on arriving messages
 * fill the lists, the known fish and Events. Hook claims a fish and Land brings it in, in that
 * order. Methods that need an answer wait through the harbour's Until.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>Plays through the real link without any view: keeps what arrives, and acknowledges every event twice.</summary>
internal sealed class Fisher
{
    private static readonly string[] KeptKeys =
    [
        "player_list",
        "snap_shot",
        "error",
        "signal",
        "custom_property",
        "fish_pick_response",
        "fish_hit_response",
        "count_down_gauge_info",
        "boss_gauge_control_list",
        "boss_gauge_update_response",
        "collab_bonus_player_list",
        "collab_bonus_update_response",
        "match_result_response",
    ];
    private readonly Harbour _harbour;
    private readonly Dictionary<string, List<JsonNode?>> _received = [];
    private readonly Dictionary<int, FishInfo> _fish = [];
    private readonly UserTokenCreateResponse _token;

    public Fisher(Harbour harbour, Harbour.Client client, DedicatedGameServerAllocateResponse server)
    {
        _harbour = harbour;
        Client = client;
        // The token is made for the match, so the match has to exist by now. It is kept, and a
        // reconnection uses it again.
        _token = client.Ask(api => api.PostUserTokenCreate(Harbour.MatchId));
        Link.SetDGSConnectParam(server.Address!, server.Port);
        foreach (var key in KeptKeys)
        {
            List<JsonNode?> messages = [];
            _received[key] = messages;
            Link.DgsObservable(key).Subscribe(messages.Add);
        }
        // A later message about the same fish replaces the earlier one.
        Link.DgsObservable("fish_info").Select(FishInfo.GetResponse).Subscribe(info => _fish[info!.FishShadowId] = info);
        Link.DgsObservable("event_list").Subscribe(list => Array.ForEach([.. list!.AsArray()], node => Play(GameEvent.GetResponse(node)!)));
    }

    public Harbour.Client Client { get; }
    public VodoDedicatedGameService Link => Client.Link;
    public List<GameEvent> Events { get; } = [];
    /// <summary>
    /// Read anew from Events at each enumeration, so a waiting condition sees catches that arrive
    /// meanwhile.
    /// </summary>
    public IEnumerable<FishCatch> Catches =>
        Events.Where(played => played.EventType == GameEventType.FishCatch).Select(played => FishCatch.GetResponse(played.Payload)!);

    public void Connect()
    {
        // Forgets the fish of an earlier connection, so TryHook picks from those reported on this
        // one.
        _fish.Clear();
        Assert.True(_harbour.Finish(Link.ConnectToGameServer(_token.AuthToken!, _token.UserId!)));
    }

    public List<JsonNode?> All(string key) => _received[key];

    /// <summary>The latest payload of the key, once there is one.</summary>
    public JsonNode Last(string key)
    {
        // A payload that is already there ends the wait at once. To get a newer one, clear the
        // list from All first.
        _harbour.Until(() => _received[key].Count > 0);
        return _received[key][^1]!;
    }

    /// <summary>Null when the fish was gone, as during a change of phase.</summary>
    public FishInfo? TryHook()
    {
        _harbour.Until(() => _fish.Values.Any(info => info.State == FishInfoState.Move));
        var fish = _fish.Values.Last(info => info.State == FishInfoState.Move);
        // Removed before the claim, so a refused fish is not tried again unless the server reports
        // it anew.
        _fish.Remove(fish.FishShadowId);
        // The hit is sent only after a successful pick.
        return Claim("fish_pick", fish) && Claim("fish_hit", fish) ? fish : null;
    }

    public FishInfo Hook()
    {
        while (true)
            if (TryHook() is { } fish)
                return fish;
    }

    public FishCatch Land(FishInfo fish)
    {
        // The catch is sent twice, and Single below fails if the server answers with two separate
        // events.
        for (var i = 0; i < 2; i++)
            Link.SendKeyValueParam("fish_catch", new { fish.FishShadowId, BetId = 1 });
        _harbour.Until(() => Catches.Any(result => result.FishShadowId == fish.FishShadowId));
        return Catches.Single(result => result.FishShadowId == fish.FishShadowId);
    }

    private bool Claim(string key, FishInfo fish)
    {
        Link.SendKeyValueParam(key, new { fish.FishShadowId, BetId = 1 });
        // The count is taken here, once, while the rest of the query runs again at each use. With
        // 3 earlier answers it skips those 3 and sees the fourth when it arrives.
        var answers = _received[key + "_response"]
            .Skip(_received[key + "_response"].Count)
            .Select(FishHit.GetResponse)
            .Where(answer => answer!.UserId == Client.Id);
        _harbour.Until(answers.Any);
        return answers.First()!.Success;
    }

    private void Play(GameEvent gameEvent)
    {
        // An event that is delivered again is stored once but still acknowledged.
        if (Events.TrueForAll(played => played.EventId != gameEvent.EventId))
            Events.Add(gameEvent);
        Link.SendEventPopParam(gameEvent);
        Link.SendEventPopParam(gameEvent);
    }
}
