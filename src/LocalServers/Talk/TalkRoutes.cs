using System.Collections.Concurrent;
using System.Net.WebSockets;
using System.Text.Json;
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;
using Status = Tesmira.Tesmira.Api.VosselStatusGetResponse;

namespace Tesmira.LocalServers;

/// <summary>Opening, finding, joining and leaving a talk, and the socket on which its members share motion and states.</summary>
internal sealed class TalkRoutes(
    Talks talks,
    MissedCalls missedCalls,
    Lives lives,
    Users users,
    Profiles profiles,
    Relay relay,
    ServerAddress address,
    TimeProvider clock
) : IFeature
{
    /// <summary>Two seconds of motion: programs send ten frames a second.</summary>
    private const int MaxQueuedFrames = 20;
    private const int MaxStateFrameBytes = 1 << 10;

    /// <summary>Every program asks for the list each two seconds. A user whose program has been silent for longer can't hear a call.</summary>
    private static readonly TimeSpan MaxSilence = TimeSpan.FromSeconds(10);

    /// <summary>When each user's program last asked for the list, as monotonic timestamps.</summary>
    private readonly ConcurrentDictionary<string, long> _lastLists = [];

    public void Map(Routes routes)
    {
        routes.Gateway.MapCall<CallRequest>("v1/vossel/open", Open);
        routes.Gateway.MapPost("v1/vossel/list", (HttpContext context) => List(Gateway.CurrentUser(context)));
        routes.Gateway.MapCall<TalkReference>("v1/vossel/join", (user, talk) => Answer(new TalkReference(talks.Join(talk.VosselId, user))));
        routes.Gateway.MapCall<TalkReference>("v2/vossel/status/get", (user, talk) => Gateway.Answer(StatusOf(talks.Find(talk.VosselId, user))));
        routes.Gateway.MapCall<TalkReference>("v2/vossel/leave", Leave);
        routes.Gateway.MapCall<TalkReference>("v1/vossel/decline", Decline);
        routes.Gateway.MapCall<SeenCalls>("v1/vossel/missed/seen", ForgetMissed);
        routes.Gateway.MapCall<StreamerRequest>("v1/vossel/streamer/info", Introduce);
        routes.SignedIn.MapGet("talk/{id}", ShareAsync);
    }

    private static IResult Answer(object payload) => Gateway.Answer(JsonSerializer.SerializeToNode(payload, JsonSerializerOptions.Web)!.AsObject());

    /// <summary>Whether a frame is a packet that describes only its sender.</summary>
    private static bool IsOwnState(byte[] frame, string sender)
    {
        try
        {
            return frame.Length <= MaxStateFrameBytes
                && Packet
                    .Parser.ParseFrom(frame)
                    .DataMap.All(entry =>
                        entry.Key switch
                        {
                            "vosState" => VosselStateData.Parser.ParseFrom(entry.Value).PumloId == sender,
                            "vosLoudness" => VosselLoudnessData.Parser.ParseFrom(entry.Value).PumloId == sender,
                            _ => true,
                        }
                    );
        }
        catch (InvalidProtocolBufferException)
        {
            return false;
        }
    }

    private IResult Open(User caller, CallRequest request)
    {
        var callees = CalleesOf(caller);
        if (request.Callee is { } one)
            callees = callees.FindAll(user => user.Id == one) is [_] found ? found : throw Talks.Closed();
        var id = request.Callee is null ? talks.CallAll(caller, callees.Select(static user => user.Id)) : talks.CallOne(caller, request.Callee);
        // Whoever meets the friend waiting for them calls nobody.
        var isNew = request.Callee is null || talks.Find(id, caller).Members.Length == 1;
        return Answer(new { VosselId = id, IsNew = isNew });
    }

    /// <summary>Everybody whom this user can call.</summary>
    private List<User> CalleesOf(User caller) => users.All().FindAll(user => user.Id != caller.Id && !profiles.HaveBlocked(caller.Id, user.Id));

    /// <summary>
    /// Also tells whom the user can call, who has called them in vain, from which talk it still rings for somebody, and in which one they wait although
    /// nobody can answer: all have declined, or those who haven't are away. Names those for whom it doesn't ring yet: they are on air, or talk with others.
    /// Leaves out a talk without other members, in which only the user's crashed program is left.
    /// </summary>
    private IResult List(User user)
    {
        _lastLists[user.Id] = clock.GetTimestamp();
        var callees = CalleesOf(user);
        talks.CallLatecomers(user, [.. callees.Select(static callee => callee.Id)]);
        var missed = from id in missedCalls.Of(user.Id) join caller in callees on id equals caller.Id select caller;
        var all = talks.All();
        var own = all.FirstOrDefault(talk => talk.Members.Contains(user.Id));
        var called = own is not { IsRinging: true } ? [] : callees.FindAll(callee => own.Call.Callees.Contains(callee.Id));
        return Answer(
            new
            {
                Talks = from talk in talks.OpenTo(user)
                let others = talk.Members.Where(id => id != user.Id).Select(users.Get).ToList()
                where others.Count > 0
                select new
                {
                    VosselId = talk.Id,
                    Call = talk.Call.Number,
                    IsForUser = talk.Call.Callees.Contains(user.Id),
                    talk.IsRinging,
                    Members = others.Select(Describe),
                },
                Callees = callees.Select(Describe),
                Missed = missed.Select(Describe),
                Declined = own is { Call.IsDeclined: true, Members: [_] } ? own.Id : null,
                Away = own?.Call.Callees is { IsEmpty: false } unanswered && unanswered.All(IsAway) ? own.Id : null,
                Ringing = called.Exists(callee => !IsAway(callee.Id)) ? own!.Id : null,
                OnAir = NamesOf(lives.OnAir().Select(live => live.Owner)),
                InTalk = NamesOf(all.Where(talk => talk != own && talk.Members.Length > 1).SelectMany(talk => talk.Members)),
            }
        );

        IEnumerable<string> NamesOf(IEnumerable<string> busy) => from id in busy join callee in called on id equals callee.Id select callee.Name;
    }

    private bool IsAway(string user) => !_lastLists.TryGetValue(user, out var last) || clock.GetElapsedTime(last) > MaxSilence;

    private static object Describe(User user) =>
        new
        {
            PumloId = user.Id,
            Nickname = user.Name,
            user.IconUrl,
        };

    private Status StatusOf(Talk talk)
    {
        var status = new Status
        {
            VosselId = talk.Id,
            ThumbnailUrl = users.Get(talk.Members[0]).IconUrl,
            Wss = new() { EndpointUrl = $"{address.Socket}talk/{talk.Id}" },
            Host = new() { PumloId = talk.Members[0] },
            Guests = { talk.Members[1..].Select(id => new Status.Types.Chatter { PumloId = id }) },
        };
        if (talk.Call.Guests is not null)
            status.Closed = new();
        return status;
    }

    private IResult Leave(User user, TalkReference talk)
    {
        talks.Leave(talk.VosselId, user);
        return Gateway.Answer(new Api.EmptyResponse());
    }

    private IResult Decline(User user, TalkReference talk)
    {
        talks.Decline(talk.VosselId, user);
        return Gateway.Answer(new Api.EmptyResponse());
    }

    private IResult ForgetMissed(User user, SeenCalls seen)
    {
        missedCalls.Forget(user.Id, seen.Callers);
        return Gateway.Answer(new Api.EmptyResponse());
    }

    private IResult Introduce(User caller, StreamerRequest someone) =>
        talks.HasMet(caller, someone.PumloId) && users.Get(someone.PumloId) is var user
            ? Answer(new { user.IconUrl, Nickname = user.Name })
            : throw new RefusedException(ErrorCode.UserNotFound, "There is no such user in your talk.");

    private Task ShareAsync(string id, HttpContext context)
    {
        var user = Gateway.CurrentUser(context);
        var isStates = context.Request.Headers["X-NOBRIN-SARNET-CHANNEL"] == "audio";
        return talks.TrackAsync(
            id,
            user,
            left =>
                relay.ServeAsync(
                    $"{(isStates ? "states" : "motion")}/{id}",
                    new LiveSocket(context, WebSocketMessageType.Binary, MaxQueuedFrames, left),
                    frame => (isStates ? IsOwnState(frame, user.Id) : StreamRoutes.IsOwnMotion(frame, user.Id)) ? frame : null
                )
        );
    }

    /// <param name="Callee">Null to call everybody.</param>
    [CamelCase]
    private sealed record CallRequest(string? Callee = null);

    [CamelCase]
    private sealed record TalkReference(string VosselId);

    [CamelCase]
    private sealed record SeenCalls(string[] Callers);

    [CamelCase]
    private sealed record StreamerRequest(string PumloId);
}
