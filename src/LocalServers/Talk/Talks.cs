using System.Security.Cryptography;

namespace Tesmira.LocalServers;

/// <summary>A talk as it is at one moment.</summary>
/// <param name="Members">In the order in which they joined; the first is the host.</param>
/// <param name="Call">The latest call by one of them, who may have left since. A talk rings once for each call.</param>
/// <param name="IsRinging">Whether that call still waits for answers.</param>
internal sealed record Talk(string Id, string[] Members, Call Call, bool IsRinging);

/// <summary>
/// The current talks, kept in memory only. A program that crashes doesn't announce that it leaves, so a member without a socket is removed after some
/// seconds. A talk ends with its last member. Users of whom one has blocked the other never meet in one.
/// </summary>
internal sealed class Talks(TimeProvider clock, Profiles profiles, MissedCalls missedCalls)
{
    public const int MaxMembers = 6;

    /// <summary>As long as the programs ring.</summary>
    private static readonly TimeSpan RingTime = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan ReconnectTimeout = TimeSpan.FromSeconds(5);

    /// <summary>Longer before the first socket, since the program has to open its view first.</summary>
    private static readonly TimeSpan FirstConnectTimeout = TimeSpan.FromSeconds(60);
    private readonly Lock _lock = new();
    private readonly List<Member> _members = [];

    /// <summary>Also contains those who have left, since the others may still ask who they were.</summary>
    private readonly HashSet<(string Talk, string User)> _visits = [];

    /// <summary>Begins anywhere: programs remember which calls have rung, also when the servers have started again.</summary>
    private int _latestCall = RandomNumberGenerator.GetInt32(int.MaxValue / 2);

    public IReadOnlyList<Talk> All()
    {
        lock (_lock)
        {
            Remove(member => member.Sockets == 0 && clock.GetElapsedTime(member.Seen) > member.Timeout);
            return
            [
                .. from member in _members
                group member by member.Talk into talk
                let call = talk.MaxBy(static member => member.Call.Number)!.Call
                select new Talk(talk.Key, [.. talk.Select(member => member.User)], call, clock.GetElapsedTime(call.Began) < RingTime),
            ];
        }
    }

    /// <summary>The talks that this user may join.</summary>
    public IEnumerable<Talk> OpenTo(User user) =>
        All().Where(talk => talk.Call.IsOpenTo(user.Id) && !talk.Members.Any(member => profiles.HaveBlocked(user.Id, member)));

    /// <summary>The talk, of which the user must be a member.</summary>
    public Talk Find(string id, User user) => All().FirstOrDefault(talk => talk.Id == id && talk.Members.Contains(user.Id)) ?? throw NotInTalk();

    /// <summary>
    /// Calls everybody. Somebody who is alone in a talk for everybody is waiting for company, and somebody who calls the caller is waiting for them. So the
    /// caller joins them there.
    /// </summary>
    public string CallAll(User caller, IEnumerable<string> callees)
    {
        lock (_lock)
        {
            var waiting = OpenTo(caller)
                .FirstOrDefault(talk =>
                    (talk.Call.Guests is null || talk.Call.Callees.Contains(caller.Id)) && talk.Members is [var other] && other != caller.Id
                );
            return AddMember(waiting?.Id ?? NewId(), caller, NewCall(caller, callees, guests: null));
        }
    }

    /// <summary>If there was nobody to call, the call begins once there is somebody, unless others have come by themselves.</summary>
    public void CallLatecomers(User caller, IReadOnlyCollection<string> callees)
    {
        lock (_lock)
        {
            var waiting = _members.Find(member => member.User == caller.Id && member.Call is { Callees.IsEmpty: true, IsDeclined: false });
            if (callees.Count > 0 && waiting is not null && _visits.Count(visit => visit.Talk == waiting.Talk) == 1)
                waiting.Call = NewCall(caller, callees, guests: null);
        }
    }

    /// <summary>Calls one user into a talk that is only for the two. If they wait alone for the caller, or for anybody, the caller joins them there.</summary>
    public string CallOne(User caller, string callee)
    {
        lock (_lock)
        {
            var waiting = OpenTo(caller).FirstOrDefault(talk => talk.Members is [var other] && other == callee);
            return waiting is null ? AddMember(NewId(), caller, NewCall(caller, [callee], guests: [caller.Id, callee])) : Join(waiting.Id, caller);
        }
    }

    /// <summary>The talk's call no longer rings for this user.</summary>
    public void Decline(string id, User user)
    {
        lock (_lock)
        {
            var talk = OpenTo(user).FirstOrDefault(talk => talk.Id == id) ?? throw NotInTalk();
            talk.Call.Callees = talk.Call.Callees.Remove(user.Id);
            talk.Call.IsDeclined = talk.Call.Callees.IsEmpty;
            missedCalls.Forget(user.Id, talk.Members);
            Remove(member => member.Talk == id && member.User == user.Id);
        }
    }

    public string Join(string id, User user)
    {
        lock (_lock)
        {
            var talk = All().FirstOrDefault(talk => talk.Id == id) ?? throw NotInTalk();
            if (!OpenTo(user).Any(open => open.Id == id))
                throw Closed();
            return talk.Members.Count(member => member != user.Id) < MaxMembers
                ? AddMember(id, user, talk.Call)
                : throw new RefusedException(ErrorCode.TalkFull, "This talk is full.", "talk_full");
        }
    }

    public void Leave(string id, User user)
    {
        Find(id, user);
        lock (_lock)
            Remove(member => member.Talk == id && member.User == user.Id);
    }

    /// <summary>Whether the other user is, or was, in the talk that this user is in.</summary>
    public bool HasMet(User user, string other)
    {
        lock (_lock)
            return _members.Exists(member => member.User == user.Id && _visits.Contains((member.Talk, other)));
    }

    /// <summary>Counts the member as present while the connection lasts. Its token is cancelled when they leave.</summary>
    public async Task TrackAsync(string id, User user, Func<CancellationToken, Task> connection)
    {
        Member member;
        lock (_lock)
        {
            member = _members.Find(member => member.Talk == id && member.User == user.Id) ?? throw NotInTalk();
            member.Sockets++;
            // Not before: if the answer to their joining is lost, it rings on.
            member.Call.Callees = member.Call.Callees.Remove(user.Id);
            foreach (var other in _members.Where(other => other.Talk == id && other != member))
            {
                missedCalls.Forget(user.Id, [other.User]);
                missedCalls.Forget(other.User, [user.Id]);
            }
        }
        try
        {
            await connection(member.Left.Token);
        }
        finally
        {
            lock (_lock)
            {
                member.Sockets--;
                member.Seen = clock.GetTimestamp();
                member.Timeout = ReconnectTimeout;
            }
        }
    }

    public static RefusedException Closed() => new(ErrorCode.TalkClosed, "This talk is closed to the user.", "talk_closed");

    private static string NewId() => RandomNumberGenerator.GetHexString(16, lowercase: true);

    private Call NewCall(User caller, IEnumerable<string> callees, string[]? guests)
    {
        var call = new Call(++_latestCall, clock.GetTimestamp(), guests) { Callees = [.. callees] };
        missedCalls.Add(caller.Id, call.Callees);
        return call;
    }

    private static RefusedException NotInTalk() => new(ErrorCode.NoTalk, "The user is in no such talk.", "talk_ended");

    /// <summary>Adds the user to the talk, and removes them from any other.</summary>
    private string AddMember(string id, User user, Call call)
    {
        lock (_lock)
        {
            var added = new Member(id, user.Id, call) { Seen = clock.GetTimestamp(), Timeout = FirstConnectTimeout };
            _members.Add(added);
            _visits.Add((id, user.Id));
            Remove(member => member.User == user.Id && member != added);
            return id;
        }
    }

    private void Remove(Predicate<Member> isGone)
    {
        foreach (var member in _members.FindAll(isGone))
        {
            _members.Remove(member);
            _ = member.Left.CancelAsync();
        }
        _visits.RemoveWhere(visit => !_members.Exists(member => member.Talk == visit.Talk));
    }

    private sealed class Member(string talk, string user, Call call)
    {
        public string Talk => talk;
        public string User => user;
        public Call Call { get; set; } = call;
        public CancellationTokenSource Left { get; } = new();
        public int Sockets { get; set; }

        /// <summary>When the member last had a socket, or joined. A monotonic timestamp, which stays right when the clock is set back.</summary>
        public long Seen { get; set; }
        public TimeSpan Timeout { get; set; }
    }
}
