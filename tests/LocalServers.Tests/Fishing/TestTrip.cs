/*
 * Holds a match together with the clock and the anglers it runs on, so that a test decides when
 * time passes. Advance moves the clock, ticks the match and then raises Stepped, in that order,
 * for each step. StartMatch replaces only the match; clock, anglers and subscribers carry over,
 * which lets a test see what outlives a match.
 */
namespace Tesmira.LocalServers;

/// <summary>A match with the real tables on a clock that is stepped by hand, without sockets or a database.</summary>
internal sealed class TestTrip
{
    public const double Step = 0.2;
    /// <summary>
    /// Shared by all trips and loaded when the class is first used.
    /// </summary>
    public static readonly FishingTables Tables = new(new ServerOptions { ContentFolder = FindContent() });

    public TestTrip(int seed = 1, params string[] crew)
    {
        Anglers = new MemoryAnglers(Clock);
        // Id and name are the same, so tests can look up an angler by name. The first user's id
        // goes to the match separately.
        Users = [.. (crew is [] ? ["anna"] : crew).Select(name => new User(name, name, 0, "", ""))];
        StartMatch(seed);
    }

    public SteppedClock Clock { get; } = new();
    public Anglers Anglers { get; }
    public User[] Users { get; }
    public FishingMatch Match { get; private set; } = null!;
    public event Action? Stepped;

    public void StartMatch(int seed) => Match = new FishingMatch(Tables, Anglers, Clock, new Random(seed), Tables.Spots[0], Users[0].Id, Users);

    public void Advance(double seconds)
    {
        // Whole steps only, so the end may be overshot: 0.3 seconds from zero stop at 0.4.
        for (var end = Clock.Seconds + seconds; Clock.Seconds < end; )
        {
            Clock.Seconds += Step;
            Match.Tick();
            Stepped?.Invoke();
        }
    }

    public static string FindContent()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        // Climbs from the test binaries until a folder contains build/content.
        while (!Directory.Exists(Path.Combine(folder.FullName, "build", "content")))
            folder = folder.Parent ?? throw new DirectoryNotFoundException("The content is not built yet. ./test builds it.");
        return Path.Combine(folder.FullName, "build", "content");
    }

    internal sealed class SteppedClock : TimeProvider
    {
        public double Seconds { get; set; }
        /// <summary>
        /// Must agree with GetTimestamp, which counts in the same ticks: 2.5 seconds are
        /// 25,000,000.
        /// </summary>
        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override long GetTimestamp() => (long)(Seconds * TimeSpan.TicksPerSecond);

        public override DateTimeOffset GetUtcNow() => new DateTimeOffset(2030, 2, 1, 0, 0, 0, TimeSpan.Zero).AddSeconds(Seconds);
    }

    internal sealed class MemoryAnglers(TimeProvider clock) : Anglers(Tables, clock)
    {
        private readonly Dictionary<string, Angler> _all = [];

        public bool IsDiskFull { get; set; }

        /// <summary>
        /// Hands out the stored object itself, or null for a user not saved yet.
        /// </summary>
        protected override Angler? Load(string user) => _all.GetValueOrDefault(user);

        protected override void Save(Angler angler) => _all[angler.Id] = angler;

        /// <summary>
        /// A full disk is reported before the work starts, so the work changes nothing.
        /// </summary>
        protected override T Atomically<T>(Func<T> work) => IsDiskFull ? throw new DiskFullException() : work();
    }
}
