/*
 * Registers a unit, tries the listed rooms of the wanted tier one after another, and creates a
 * room if none accepts. TryToJoinRoom opens a link to the room's game server and waits for its
 * answer; the same listener later receives the match. Each outcome goes through End, which cancels
 * the attempt and then publishes the status. Timers, requests and listener share the attempt's
 * token, so cancelling it stops them together. The fallback disposes the current attempt and
 * starts another on the same instance.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>One search for an opponent: in a room of the unit's tier, or in one of its own, and after 30 seconds among everybody.</summary>
public sealed class VodoMatchingService(VodoAPIAdapter apiAdapter, UserTokenCreateResponse userToken) : IDisposable
{
    private const float HealthCheckSendingIntervalInSecond = 2;
    private const float FallbackTimeoutInSeconds = 30;

    /// <summary>For connecting and the response together.</summary>
    private const float JoinTimeoutSeconds = 5;

    private readonly ReactiveProperty<MatchingStatus> _status = new();
    /// <summary>
    /// Assigning a new subscription disposes the previous one, so messages from an earlier room's
    /// link no longer arrive.
    /// </summary>
    private readonly SerialDisposable _messageSubscription = new();
    private DedicatedGameServerService? _link;
    private CancellationTokenSource? _attempt;

    public ReadOnlyReactiveProperty<MatchingStatus> Status => _status;
    public RoomInfo? EstablishedRoom { get; private set; }
    public MatchingResult? MatchingResult { get; private set; }

    /// <summary>Completes once the unit is in a room; the outcome comes through <see cref="Status"/>.</summary>
    public async Task StartMatching(
        string hostPumloId,
        IReadOnlyList<string> memberList,
        DGSConnectParam labDgsConnectParam,
        int timeoutSeconds,
        int totalLevel,
        bool isInFallBackSequence
    )
    {
        var attempt = CancellationTokenSourceHelper.Recreate(ref _attempt);
        _status.Value = MatchingStatus.InMatching;
        // Starts before the first request, so the limit covers the whole search and not just the
        // wait in a room.
        After(Math.Max(0, timeoutSeconds), () => End(MatchingStatus.Timeout));
        if (!isInFallBackSequence)
            After(FallbackTimeoutInSeconds, FallBack);
        try
        {
            var unit = await apiAdapter.CreateMatchingUnit(hostPumloId, memberList, attempt);
            // Rooms of tier 0 are open to everybody.
            var tier = isInFallBackSequence ? 0 : unit.Tier;
            foreach (var candidate in ((await apiAdapter.GetMatchingRoomList(unit.UnitId!, attempt)).RoomList ?? []).Where(room => room.Tier == tier))
                if (
                    (await apiAdapter.GetRoomInformation(candidate.RoomId!, attempt)).MyRoom is { } room
                    && await TryToJoinRoom(room, unit.UnitId!, labDgsConnectParam, attempt)
                )
                    return;
            // Reached only when no listed room accepted the unit; its own room is then joined in
            // the same way as the others.
            var created = await apiAdapter.CreateMatchingRoom(unit.UnitId!, totalLevel, attempt);
            var ownRoom = new RoomInfo
            {
                RoomId = created.RoomId,
                EnemyRoomId = created.EnemyRoomId,
                DgsAddress = created.DgsAddress,
                DgsPort = created.DgsPort,
            };
            if (!await TryToJoinRoom(ownRoom, unit.UnitId!, labDgsConnectParam, attempt))
                End(MatchingStatus.Failed);
        }
        catch (InMaintenanceException)
        {
            End(MatchingStatus.MaintenanceIsScheduled);
        }

        // Tied to the attempt, so a timer that has not fired when the attempt ends never does.
        // With a timeout of 20 seconds, End cancels the fallback due at 30.
        void After(float seconds, Action act) => Observable.Timer(TimeSpan.FromSeconds(seconds)).Subscribe(_ => act()).RegisterTo(attempt);

        // Carries on with the time that is left: of 90 seconds, 60 remain for the second attempt.
        // That one sets no fallback timer, so this happens at most once per search.
        void FallBack()
        {
            Dispose();
            StartMatching(
                    hostPumloId,
                    memberList,
                    labDgsConnectParam,
                    (int)(timeoutSeconds - FallbackTimeoutInSeconds),
                    0,
                    isInFallBackSequence: true
                )
                .Forget();
        }
    }

    /// <summary>Uses one listener for the response and all that follows it, because the match may be announced right after the accept.</summary>
    public async Task<bool> TryToJoinRoom(RoomInfo roomInfo, string unitId, DGSConnectParam labDgsConnectParam, CancellationToken attempt)
    {
        attempt.ThrowIfCancellationRequested();
        _link?.Destroy();
        var link = new DedicatedGameServerService();
        _link = link;
        // A developer's server, if named, replaces the address and port of every room.
        var (hostName, port) = string.IsNullOrEmpty(labDgsConnectParam.HostName) ? new(roomInfo.DgsAddress, roomInfo.DgsPort) : labDgsConnectParam;
        var server = (VodoApiServerType)App.Preferences.Get(Defines.VodoDevelopmentApiServer, (int)VodoApiServerType.Dev2);
        string? response = null;
        // Subscribed before connecting, so that an early message or error is not missed. A link
        // error is treated like a Matching_Fail from the server.
        _messageSubscription.Disposable = Disposable.Combine(
            link.OnNewData.Subscribe(message => OnMessage(message?["key"]?.ToString(), message?["value"])),
            link.OnReceivedError.Subscribe(_ => OnMessage("Matching_Fail", null))
        );
        var connecting = link.Connect(
            hostName!,
            port,
            new HandShakeSchema(userToken.AuthToken ?? "", userToken.UserId ?? "", server.ToString().ToLowerInvariant())
        );
        // Waits in the link until it is connected.
        Send("MatchingRequest", new MatchingRequest(roomInfo.RoomId, unitId));
        using var heartbeat = Observable.Interval(TimeSpan.FromSeconds(HealthCheckSendingIntervalInSecond)).Subscribe(_ => Send("heart_beat", ""));
        // Without an answer in 5 seconds, or if connecting fails, the response becomes empty and
        // the result is false, so StartMatching goes on to the next room.
        await App.Frame.Until(() => response is not null || connecting.IsFaulted || attempt.IsCancellationRequested, JoinTimeoutSeconds);
        // Stops listening for the response: one that comes after the timeout is ignored.
        response ??= "";
        // Checked before the cancellation: if accept and finish arrive together, End has already
        // cancelled the attempt, yet the join succeeded and must not throw.
        if (response == "Matching_Accept")
            return true;
        // Throws instead of returning false, which would make the caller try further rooms after
        // the search has ended.
        attempt.ThrowIfCancellationRequested();
        return response == "Matching_Maintenance" ? throw new InMaintenanceException("") : false;

        // Works in two phases. The first of the four answers is stored as the response; after an
        // accept, only a failure or the finished match counts. The null check covers all four
        // keys, since the "or" belongs to the pattern. Hence Matching_Fail means a refusal before
        // the accept, and the end of the search after it.
        void OnMessage(string? key, JsonNode? value)
        {
            if (response is null && key is "Matching_Accept" or "Matching_Decline" or "Matching_Fail" or "Matching_Maintenance")
                response = key;
            else if (response != "Matching_Accept" || attempt.IsCancellationRequested)
                return;
            else if (key == "Matching_Fail")
                End(MatchingStatus.Failed);
            else if (key == "Matching_Finish")
            {
                // Result and room are set before End, because setting the status notifies
                // subscribers at once and they may read both.
                MatchingResult = value.Deserialize<MatchingResult>(GameJson.Format);
                EstablishedRoom = roomInfo;
                End(MatchingResult is { TeamA.HostUserId: not null, TeamB.HostUserId: not null } ? MatchingStatus.Finished : MatchingStatus.Failed);
            }
        }
    }

    public void ChangeBattleTime(int time) => Send("change_battle_time", new { BattleTime = time });

    /// <summary>Does nothing, since the servers have no bots.</summary>
    public void SendBotUseFlag() { }

    /// <summary>
    /// Leaves the status unchanged and the instance usable, which FallBack relies on when it starts
    /// the next attempt straight afterwards.
    /// </summary>
    public void Dispose()
    {
        _attempt?.Cancel();
        _messageSubscription.Disposable = null;
        _link?.Destroy();
    }

    /// <summary>
    /// Does nothing before the first join, when there is no link yet.
    /// </summary>
    private void Send(string key, object value) => _link?.SendData(new DGSKeyValueParam(key, value));

    /// <summary>
    /// Cancels first, so that no timer can publish a second outcome after this one. The link stays
    /// open, so ChangeBattleTime can still send after a match.
    /// </summary>
    private void End(MatchingStatus status)
    {
        _attempt?.Cancel();
        _status.Value = status;
    }

    private sealed record MatchingRequest(
        [property: JsonPropertyName("RoomId")] string? RoomId,
        [property: JsonPropertyName("UnitId")] string UnitId
    );
}
