/*
 * Takes the calls by which an owner creates, edits, starts and finishes a live and viewers follow
 * it, and adds the host's own pages and commands. Settings from a request are checked by TitleOf
 * and RulesOf before Lives stores them. Create only stores a live; Start puts it on air, and Edit,
 * Switch and a change of music need it on air. Changes return the live as stored afterwards, and
 * that copy goes to LiveResponses.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>The routes for lives, from creating one to ending it.</summary>
internal sealed class LiveRoutes(
    Lives lives,
    LiveResponses responses,
    Guests guests,
    Presence presence,
    GameCatalogue games,
    Users users,
    Follows follows,
    Texts texts
) : IFeature
{
    /// <summary>In characters, which the program counts in the same way.</summary>
    private const int MaxTitleLength = 100;
    /// <summary>
    /// The same on every day: RulesOf doesn't ask IsAprilFool.
    /// </summary>
    private const int MaxGuests = 99;
    private const int PasswordLength = 4;
    private const int TestStreamingType = 3;

    /// <summary>The first topic has the id 1.</summary>
    public static readonly string[] Topics = ["live_topic_chat", "live_topic_music", "live_topic_games", "live_topic_friends"];

    public void Map(Routes routes)
    {
        routes.Gateway.MapPost("v1/live/prepare", Prepare);
        routes.Gateway.MapGet("v2/live/topic/list", (HttpContext context) => TopicsFor(Gateway.CurrentUser(context)));
        routes.Gateway.MapCall<Settings>("v1/media/create", Create);
        routes.Gateway.MapCall<Settings>("v1/media/edit", Edit);
        routes.Gateway.MapCall<Method>("v1/media/switch", Switch);
        routes.Gateway.MapCall<LiveRequest>("v1/live/start", Start);
        routes.Gateway.MapCall<LiveRequest>("v2/live/status/get", Status);
        routes.Gateway.MapCall<MusicRequest>("v1/live/music", Music);
        // Finish refuses a live that isn't on air or isn't the caller's. It also cancels the token
        // from Lives.EndOf, on which the participants' connections depend.
        routes.Gateway.MapCall<LiveRequest>("v1/live/finish", (currentUser, live) => Answer(lives.Finish(live.MediaId, currentUser.Id), currentUser));
        routes.Gateway.MapCall<UserRequest>("v1/media/streamer/list_from_pumloid", ListOf);
        routes.Commands.Add(
            "april-fool",
            () =>
            {
                // Stays on until the server stops, as no command here turns it off.
                responses.IsAprilFool = true;
            }
        );
        routes.Commands.Add("live", GoOnAir);
        routes.Host.MapGet("lives", (string viewer = "") => Results.Json(lives.Listed(viewer, follows.FollowedBy(viewer)).Select(ToListEntry)));
        // Finds any live that was ever made, including tests and those that are over or never
        // began.
        routes.Host.MapGet("lives/{id:int}", (int id) => lives.Find(id) is { } live ? Results.Json(live) : Results.NotFound());
        routes.Host.MapGet("lives/{id:int}/viewers", (int id) => Results.Json(ViewersOf(id)));
    }

    /// <summary>
    /// The length is checked after cleaning, so what counts is the title that will be stored.
    /// </summary>
    private static string TitleOf(Settings settings) =>
        UserText.Clean(settings.Title) is { Length: > 0 and <= MaxTitleLength } title
            ? title
            : throw new RefusedException(ErrorCode.NotUnderstood, $"A live needs a title of at most {MaxTitleLength} characters.");

    /// <summary>
    /// Throws instead of correcting bad settings. Callers run it before they write, so a refused
    /// request changes nothing.
    /// </summary>
    private static LiveRules RulesOf(Settings settings)
    {
        // Checked only for a collab: limits 0 and 100 are refused, 1 and 99 pass. The password may
        // be missing, empty or exactly 4 characters long.
        if (settings.IsCollab && (settings.GuestsLimit is < 1 or > MaxGuests || settings.Password?.Length is not (null or 0 or PasswordLength)))
            throw new RefusedException(ErrorCode.NotUnderstood, $"A collab has 1 to {MaxGuests} guests, and a password {PasswordLength} characters.");
        // 0 stands for no topic. With four topics, 0 to 4 pass and 5 is refused.
        if (settings.LiveTopicId < 0 || settings.LiveTopicId > Topics.Length)
            throw new RefusedException(ErrorCode.NotUnderstood, "There is no such topic.");
        // Without IsCollab the guest limit becomes 0 and random collab false, whatever the request
        // says about them.
        return new LiveRules(
            settings.IsCollab ? settings.GuestsLimit : 0,
            IsRandomCollab: settings is { IsCollab: true, CollabAcceptanceType: 2 },
            settings.IsCustomRtmp,
            IsClientRendering: settings.BroadcastingMethod == 1,
            settings.LiveTopicId,
            IsTest: settings.StreamingType == TestStreamingType,
            settings.IsAgeRestricted
        );
    }

    /// <summary>A live as the host lists it, with its owner's icon.</summary>
    private object ToListEntry(Live live) =>
        new
        {
            live.Id,
            live.Owner,
            live.OwnerName,
            OwnerIcon = users.Find(live.Owner)!.IconUrl,
            live.Title,
            live.WatchCount,
            live.Rules.IsAgeRestricted,
            live.GameId,
        };

    /// <summary>Everybody whom the live's number counts. Those who have left come last.</summary>
    private IEnumerable<object> ViewersOf(int id) =>
        lives
            .ViewersOf(id)
            .Select(users.Get)
            .Select(user => new
            {
                user.Id,
                user.Name,
                user.IconUrl,
                HasLeft = presence.IsAway(id, user.Id),
            })
            .OrderBy(static viewer => viewer.HasLeft);

    private IResult Prepare() =>
        Gateway.Answer(
            new JsonObject
            {
                ["isAvailableLiveGame"] = games.All.Count > 0,
                ["isAvailableAprilFool"] = responses.IsAprilFool,
                ["isAvailableCrRtmpSwitch"] = false,
            }
        );

    /// <summary>
    /// A topic's id is its place in Topics plus one, and lives store that id. New topics must go at
    /// the end, or stored lives would change their topic.
    /// </summary>
    private IResult TopicsFor(User currentUser) =>
        Gateway.Answer(
            new Api.LiveTopicListResponse
            {
                LiveTopics =
                {
                    Topics.Select(
                        (key, i) => new Api.LiveTopicListResponse.Types.LiveTopic { Id = (ulong)i + 1, Name = texts.For(currentUser, key) }
                    ),
                },
            }
        );

    /// <summary>
    /// A missing password means none here, whereas in Edit it keeps the present one.
    /// </summary>
    private IResult Create(User currentUser, Settings settings) =>
        Answer(lives.Create(currentUser.Id, TitleOf(settings), RulesOf(settings), settings.Password ?? ""), currentUser);

    private IResult Edit(User currentUser, Settings settings)
    {
        // StreamingType and IsAgeRestricted have no effect here, since Lives.Edit doesn't write
        // them.
        var live = lives.Edit(lives.FindOwn(settings.MediaId, currentUser.Id), TitleOf(settings), RulesOf(settings), settings.Password);
        // Needs the live that Edit returned, as the one read before still has the old limit.
        guests.ApplyLimit(live);
        return Answer(live, currentUser);
    }

    private IResult Switch(User currentUser, Method method)
    {
        var live = lives.FindOwn(method.MediaId, currentUser.Id);
        // Copies the present title and rules with one value changed, because Lives.Edit writes all
        // settings. The null password keeps the stored hash.
        return Answer(
            lives.Edit(live, live.Title, live.Rules with { IsClientRendering = method.BroadcastingMethod == 1 }, password: null),
            currentUser
        );
    }

    private IResult Start(User currentUser, LiveRequest request)
    {
        // Also ends any other live of this owner. Starting a live again while it is on air keeps
        // its times; one that is over is refused.
        var live = lives.Begin(request.MediaId, currentUser.Id);
        // CountBegun runs after Begin and so includes this live: the first gives 1, not 0. Lives
        // that were created but never begun aren't counted.
        return Gateway.Answer(
            new JsonObject
            {
                ["media"] = responses.ToJson(live, currentUser),
                ["isAvailableLiveGame"] = games.All.Count > 0,
                ["isFirstLive"] = lives.CountBegun(currentUser.Id) == 1,
            }
        );
    }

    /// <summary>A live that is over still has a status: its close time says so.</summary>
    private IResult Status(User currentUser, LiveRequest request)
    {
        // A live that has begun is taken even when it is over. For all others FindOnAir gives the
        // refusal: no such live for an unknown id, not open for one that waits to begin.
        var live = lives.Find(request.MediaId) is { BeginTime: not null } begun ? begun : lives.FindOnAir(request.MediaId, currentUser);
        // Find doesn't look at who asks, so tests and blocked users are turned away here, as if
        // the live didn't exist.
        if (lives.IsHidden(live, currentUser.Id))
            throw new RefusedException(ErrorCode.NoLive, "There is no such live.");
        // Comes before the answer is built, because the state in the answer asks Presence whether
        // the owner is away.
        presence.MarkSeen(live.Id, currentUser.Id);
        return Gateway.Answer(responses.Status(live, currentUser));
    }

    /// <summary>Tells which music everybody in the live hears. Its owner may choose other music with the same call.</summary>
    private IResult Music(User currentUser, MusicRequest request)
    {
        var live = lives.FindOnAir(request.MediaId, currentUser);
        // Only a request with a track needs the owner: a viewer who sends one is refused, but may
        // ask without it.
        if (request.Track is { } track)
            live = lives.SetMusic(lives.FindOwn(live.Id, currentUser.Id), track);
        // The seconds are counted up to the moment the live was read: a track begun 90 seconds ago
        // gives 90, one just chosen about 0, and a live without any music set 0.
        return Gateway.Answer(new JsonObject { ["track"] = live.Music, ["seconds"] = live.MusicTime.TotalSeconds });
    }

    private IResult ListOf(User currentUser, UserRequest user)
    {
        // A user who isn't on air, or is hidden from the caller, gives an empty list and no
        // refusal.
        var onAir = lives
            .OnAir()
            .Where(live => live.Owner == user.PumloId && !lives.IsHidden(live, currentUser.Id))
            .Select(live => responses.ToJson(live, currentUser));
        return Gateway.Answer(new JsonObject { ["medias"] = new JsonArray([.. onAir]) });
    }

    /// <summary>Puts a user without a running program on air: the stage is empty, and guests join without being accepted.</summary>
    private void GoOnAir(string name, string title)
    {
        var owner = users.FindOrMake(name).Id;
        // Create alone leaves the live waiting; Begin puts it on air and ends any other live of
        // this user.
        lives.Begin(lives.Create(owner, title, new LiveRules(GuestsLimit: 3, IsRandomCollab: true), password: "").Id, owner);
    }

    private IResult Answer(Live live, User currentUser) => Gateway.Answer(new JsonObject { ["media"] = responses.ToJson(live, currentUser) });

    /// <summary>
    /// Fields missing from a request get these defaults, in Edit too: leaving out LiveTopicId there
    /// resets the topic to 0. Only a missing password keeps what is stored.
    /// </summary>
    [CamelCase]
    private sealed record Settings(
        string Title,
        int MediaId = 0,
        bool IsCollab = false,
        string? Password = null,
        int GuestsLimit = 0,
        int CollabAcceptanceType = 1,
        bool IsCustomRtmp = false,
        int BroadcastingMethod = 1,
        int LiveTopicId = 0,
        int StreamingType = 0,
        bool IsAgeRestricted = false
    );

    [CamelCase]
    private sealed record Method(int MediaId, int BroadcastingMethod);

    /// <param name="Track">0 ends the music; null leaves it as it is.</param>
    [CamelCase]
    private sealed record MusicRequest(int MediaId, int? Track = null);
}
