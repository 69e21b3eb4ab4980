/*
 * Moves users between the guest states of a live: asking to join, on stage, and left. Each call
 * first finds the live, as one on air or as the caller's own, then checks the rules and leaves the
 * change to Guests, whose events tell the rest of the program. Joins go through Join, which turns
 * a full stage into a refusal. Refusals are thrown as exceptions, so a handler that returns has
 * succeeded.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>How viewers become guests, and how they leave the stage. Viewers can act only for themselves, the owner for everybody on stage.</summary>
internal sealed class CollabRoutes(
    Lives lives,
    Guests guests,
    Moderation moderation,
    Users users,
    Database database,
    Chance chance,
    TimeProvider clock
) : IFeature
{
    /// <summary>Limits requests to join, since a password of four characters is soon guessed, and an owner soon pestered.</summary>
    private readonly RateLimit _requestLimit = new(max: 6, TimeSpan.FromMinutes(1), clock);

    public void Map(Routes routes)
    {
        Map<Application>("request_apply", Apply);
        Map<LiveUserRequest>("leave_guest", Leave);
        Map<LiveUserRequest>("request_accept", Accept);
        Map<LiveUserRequest>("request_refuse", Refuse);
        Map<Removal>("kick_guest", (owner, request) => guests.Remove(lives.FindOwn(request.MediaId, owner.Id).Id, request.TargetPumloId));
        Map<LiveRequest>("kick_guest_all", RemoveAll);
        Map<LiveUserRequest>("add_guest_force", (owner, request) => ForceJoin(lives.FindOwn(request.MediaId, owner.Id), request.PumloId)).DebugOnly();
        // Mapped apart from the others because it has no body to read, changes nothing and answers
        // with a value.
        routes.Gateway.MapPost("v1/collab/random_match", (HttpContext context) => Match(Gateway.CurrentUser(context)));
        routes.Commands.Add("guests", AddTestGuests);
        routes.Commands.Add("collab", SetCollabRules);
        routes.Commands.Add("asks-to-join", (User owner, string name) => AskToJoin(lives.OnAirOf(owner), users.FindOrMake(name)));

        RouteHandlerBuilder Map<T>(string path, Action<User, T> change) =>
            routes.Gateway.MapCall<T>(
                "v1/collab/" + path,
                (caller, request) =>
                {
                    // One write spans the checks and the change, and the writes in Guests run
                    // inside it. Handlers of the Guests events therefore run before this write has
                    // ended.
                    database.Write(_ => change(caller, request));
                    return Gateway.Done();
                }
            );
    }

    private void Apply(User viewer, Application request)
    {
        var live = lives.FindOnAir(request.MediaId, viewer);
        if (!IsWelcome(live, viewer))
            throw Refusal("live_prepare_collab_disallow");
        // Counted before the password is looked at, so that wrong guesses use up the limit. After
        // six requests in a minute, even the right password is refused.
        if (!_requestLimit.Allows(viewer))
            throw Refusal("live_collab_too_often");
        if (!live.AcceptsPassword(request.Password))
            throw Refusal("live_collab_wrong_password");
        // A full stage also leads to Join, which then refuses at once instead of leaving the
        // viewer waiting. With a limit of 2 and two guests on stage, a third viewer is told that
        // it is full.
        if (live.Rules.IsRandomCollab || !guests.HasRoom(live))
            Join(live, viewer.Id);
        else
            guests.Apply(live, viewer.Id);
    }

    /// <summary>
    /// Skips the rate limit, the password and the check for room that Apply makes.
    /// </summary>
    private void AskToJoin(Live live, User viewer)
    {
        if (!IsWelcome(live, viewer))
            throw Refusal("live_prepare_collab_disallow");
        guests.Apply(live, viewer.Id, isForced: true);
    }

    private void Leave(User caller, LiveUserRequest request)
    {
        // For themselves, callers need only a live that is on air; to remove somebody else, they
        // must own it.
        var live = request.PumloId == caller.Id ? lives.FindOnAir(request.MediaId, caller) : lives.FindOwn(request.MediaId, caller.Id);
        guests.Remove(live.Id, request.PumloId);
    }

    /// <summary>Refuses users who haven't asked to join. When this fills the stage, all other requests are declined.</summary>
    private void Accept(User owner, LiveUserRequest request)
    {
        var live = lives.FindOwn(request.MediaId, owner.Id);
        // The request may have been withdrawn before the owner answered. A guest already on stage
        // passes, and Join then changes nothing.
        if (guests.StateOf(live.Id, request.PumloId) is null or GuestState.Left)
            throw Refusal("live_collab_gone");
        Join(live, request.PumloId);
        if (!guests.HasRoom(live))
            foreach (var waiting in guests.Of(live.Id).Where(guest => guest.State == GuestState.Applied))
                guests.Remove(live.Id, waiting.User);
    }

    private void Refuse(User owner, LiveUserRequest request)
    {
        // Remove also takes guests off the stage, so without this check a late refusal would throw
        // out somebody already accepted.
        if (guests.StateOf(lives.FindOwn(request.MediaId, owner.Id).Id, request.PumloId) == GuestState.Applied)
            guests.Remove(request.MediaId, request.PumloId);
    }

    /// <summary>
    /// Requests that are still waiting stay as they are.
    /// </summary>
    private void RemoveAll(User owner, LiveRequest request)
    {
        foreach (var guest in guests.Of(lives.FindOwn(request.MediaId, owner.Id).Id).Where(guest => guest.State == GuestState.Joined))
            guests.Remove(request.MediaId, guest.User);
    }

    /// <summary>
    /// Turns "sampleguest3" into the user named "Guest 3", the same one that AddTestGuests uses.
    /// Other ids must belong to an existing user.
    /// </summary>
    private void ForceJoin(Live live, string user)
    {
        // The sample guests of the debug menu, who are created when first used.
        if (user.StartsWith("sampleguest", StringComparison.Ordinal) && int.TryParse(user["sampleguest".Length..], out var number))
            user = users.FindOrMake($"Guest {number}").Id;
        if (user == live.Owner || users.Find(user) is null)
            throw new RefusedException(ErrorCode.UserNotFound, "There is no such guest.");
        // Being forced doesn't make room: a full stage still refuses.
        Join(live, user, isForced: true);
    }

    /// <summary>Responds with a random live that takes anybody, of any age, and has room; 0 when there is none.</summary>
    private IResult Match(User viewer)
    {
        // An empty password is accepted only where none is set, so lives with a password drop out.
        // The viewer isn't put on stage here.
        var open = lives
            .OnAir()
            .Where(live =>
                live.Rules is { IsRandomCollab: true, IsAgeRestricted: false }
                && live.AcceptsPassword("")
                && IsWelcome(live, viewer)
                && guests.HasRoom(live)
            )
            .ToList();
        return Gateway.Answer(new JsonObject { ["mediaId"] = open.Count == 0 ? 0 : open[chance.Next("collab").Next(open.Count)].Id });
    }

    private void SetCollabRules(User owner, int guestsLimit, bool isRandom = false, string password = "")
    {
        var live = lives.OnAirOf(owner);
        // ApplyLimit must get the edited live, since the old record still holds the old limit.
        // Lowering it from 3 to 1 removes nobody, as the stage has three places; 0 removes
        // everybody.
        guests.ApplyLimit(lives.Edit(live, live.Title, live.Rules with { GuestsLimit = guestsLimit, IsRandomCollab = isRandom }, password));
    }

    /// <summary>Fills the user's stage with people who have no program.</summary>
    private void AddTestGuests(User owner, int count)
    {
        var live = lives.OnAirOf(owner);
        // Numbering starts at 1 each time, so a second call meets the same people and leaves those
        // on stage alone. With an empty stage, a limit of 3 and a count of 5, three join and the
        // fourth ends the loop with a refusal.
        for (var i = 1; i <= count; i++)
            ForceJoin(live, users.FindOrMake($"Guest {i}").Id);
    }

    private bool IsWelcome(Live live, User viewer) =>
        live.Rules.GuestsLimit > 0 && live.Owner != viewer.Id && !lives.IsHidden(live, viewer.Id) && !moderation.IsBanned(live.Id, viewer.Id);

    private void Join(Live live, string user, bool isForced = false)
    {
        if (!guests.TryJoin(live, user, isForced))
            throw Refusal("live_collab_full");
    }

    /// <summary>
    /// The error code is the same for each reason; only the text's key tells them apart.
    /// </summary>
    private static RefusedException Refusal(string text) => new(ErrorCode.CommentRefused, "The request to join was refused.", text);

    /// <summary>
    /// A body without a password counts as an empty one, but one without the live's id is refused.
    /// </summary>
    [CamelCase]
    private sealed record Application(int MediaId, string Password = "");

    [CamelCase]
    private sealed record Removal(int MediaId, string TargetPumloId);
}
