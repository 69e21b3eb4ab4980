using System.Net.WebSockets;
using System.Text.Json;
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;
using Status = Tesmira.Tesmira.Api.VosselStatusGetResponse;

namespace Tesmira.LocalServers;

/// <summary>Opening, finding, joining and leaving a talk, and the socket on which its members share motion and states.</summary>
internal sealed class TalkRoutes(Talks talks, Lives lives, Users users, Profiles profiles, Relay relay, ServerAddress address) : IFeature
{
    /// <summary>Two seconds of motion: programs send ten frames a second.</summary>
    private const int MaxQueuedFrames = 20;
    private const int MaxStateFrameBytes = 1 << 10;

    public void Map(Routes routes)
    {
        routes.Gateway.MapPost("v1/vossel/open", (HttpContext context) => Open(Gateway.CurrentUser(context)));
        routes.Gateway.MapPost("v1/vossel/list", (HttpContext context) => List(Gateway.CurrentUser(context)));
        routes.Gateway.MapCall<TalkReference>("v1/vossel/join", (user, talk) => Answer(new TalkReference(talks.Join(talk.VosselId, user))));
        routes.Gateway.MapCall<TalkReference>("v2/vossel/status/get", (user, talk) => Gateway.Answer(StatusOf(talks.Find(talk.VosselId, user))));
        routes.Gateway.MapCall<TalkReference>("v2/vossel/leave", Leave);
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

    /// <summary>Also names those for whom the talk doesn't ring yet: they are on air, or in another talk.</summary>
    private IResult Open(User caller)
    {
        var id = talks.Open(caller);
        return Answer(
            new
            {
                VosselId = id,
                OnAir = NamesOf(lives.OnAir().Select(live => live.Owner)),
                InTalk = NamesOf(talks.All().Where(talk => talk.Id != id).SelectMany(talk => talk.Members)),
            }
        );

        IEnumerable<string> NamesOf(IEnumerable<string> busy) =>
            busy.Where(user => user != caller.Id && !profiles.HaveBlocked(caller.Id, user)).Select(user => users.Get(user).Name);
    }

    /// <summary>
    /// Also tells for whom a call rings. Leaves out a talk without other members, in which only the caller's crashed program is left.
    /// </summary>
    private IResult List(User caller) =>
        Answer(
            new
            {
                Talks = from talk in talks.OpenTo(caller)
                let others = talk.Members.Where(id => id != caller.Id).Select(users.Get).ToList()
                where others.Count > 0
                select new
                {
                    VosselId = talk.Id,
                    Call = talk.Call.Number,
                    talk.IsRinging,
                    Nicknames = others.Select(user => user.Name),
                    others[0].IconUrl,
                },
                Callees = users
                    .All()
                    .Where(user => user.Id != caller.Id && !profiles.HaveBlocked(caller.Id, user.Id))
                    .Select(static user => new { Nickname = user.Name, user.IconUrl }),
            }
        );

    private Status StatusOf(Talk talk) =>
        new()
        {
            VosselId = talk.Id,
            ThumbnailUrl = users.Get(talk.Members[0]).IconUrl,
            Wss = new() { EndpointUrl = $"{address.Socket}talk/{talk.Id}" },
            Host = new() { PumloId = talk.Members[0] },
            Guests = { talk.Members[1..].Select(id => new Status.Types.Chatter { PumloId = id }) },
        };

    private IResult Leave(User user, TalkReference talk)
    {
        talks.Leave(talk.VosselId, user);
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

    [CamelCase]
    private sealed record TalkReference(string VosselId);

    [CamelCase]
    private sealed record StreamerRequest(string PumloId);
}
