namespace Tesmira.Desktop;

/// <summary>Sends the view the state of a talk: its members, and each one's switches and loudness. Also sends the user's own to the others.</summary>
internal sealed class TalkFeed(HostApp host, NativeVosselSyncService relay)
{
    /// <summary>Whether nobody else has joined yet, or all others have left.</summary>
    public bool IsAlone { get; private set; }

    /// <summary>Whether one user has called another, and nobody else can join.</summary>
    public bool IsForTwo { get; private set; }

    /// <summary>Ends when the servers no longer count the user as a member.</summary>
    /// <param name="talk">Whoever joins expects somebody there, and learns from the first status if the caller has just hung up.</param>
    public async Task RunAsync(JoinedTalk talk, Observable<VosselChatterState> switches, Observable<int> loudness, CancellationToken cancel)
    {
        using var state = switches
            .Select(ownState => new NativeVosselChatterState(host.PumloId, ownState.IsMicMuted, ownState.IsVideoMuted, ownState.IsMiniplayer))
            .ToReadOnlyReactiveProperty();
        using var subscriptions = Disposable.Combine(
            state.Do(relay.SetVosselChatterState).Merge(relay.OnVosselChatterStateReceived).Subscribe(member => SendToView("NotifyChatter", member)),
            loudness
                .Select(percentage => new NativeVosselChatterLoudness(host.PumloId, percentage))
                .Do(relay.SetVosselChatterLoudness)
                .Merge(relay.OnVosselChatterLoudnessReceived)
                .Subscribe(member => SendToView("NotifyChatterLoudness", member)),
            relay
        );
        IsAlone = talk.IsNew;
        Api.VosselStatusGetResponse? lastSent = null;
        await foreach (
            var status in host.PollStatusAsync("v2/vossel/status/get", new { vosselId = talk.VosselId }, Api.VosselStatusGetResponse.Parser, cancel)
        )
        {
            if (status == null)
                return;
            IsAlone = status.Guests.Count == 0;
            IsForTwo = status.TypeCase == Api.VosselStatusGetResponse.TypeOneofCase.Closed;
            relay.StartSync(status.Wss.EndpointUrl);
            relay.SetVosselChatterState(state.CurrentValue); // sent again for members who have just joined
            if (!status.Equals(lastSent))
                SendToView("NotifyStatus", VosselRepository.ToVosselResponse(status));
            lastSent = status;
        }
    }

    private void SendToView<T>(string action, T record) => host.SendToView("Vossel", action, new { json = ServerJson.Write(record) });
}
