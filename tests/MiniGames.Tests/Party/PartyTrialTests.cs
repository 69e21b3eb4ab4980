/*
 * Puts three party games through one randomised trial. Each test hands Play a factory for its
 * rules, a random move and a way to read the status. For each seed Play builds a new live, lets
 * Disturb mix moves with faults, waits, and compares each user's device with the owner's, before
 * and after another start. The seed feeds both the games' random source and the trial's own, and
 * it stands in the failure message, so a failed trial can be picked out again.
 */
using System.Text.RegularExpressions;
using Tesmira.MiniGames.OneNightWerewolf;
using Tesmira.MiniGames.ZoreDuzavuzade;
using Word = Tesmira.MiniGames.RazivodiZuraDuvuva;

namespace Tesmira.MiniGames;

/// <summary>
/// Plays at random while lines break, programs die and return, guests come and go, and the relay restarts. Once all are back, all devices
/// show the same, and the next game begins.
/// </summary>
public sealed class PartyTrialTests
{
    private const int Games = 100;
    /// <summary>
    /// Steps of one trial, not moves in the game: a step can also be a wait, a fault or nothing at
    /// all.
    /// </summary>
    private const int Moves = 90;

    /// <summary>As long as a device may wait for a match that nobody brings back.</summary>
    private const float SecondsToAgree = 21;

    /// <summary>What may differ between devices: each counts down by itself, and the phase's index grows only where it is sent.</summary>
    private static readonly Regex Changing = new("\"(timer\\w*|phaseIndex)\":\\d+", RegexOptions.IgnoreCase);
    /// <summary>
    /// The owner must come first, because TestLive makes the first user on stage the owner of the
    /// live.
    /// </summary>
    private static readonly string[] Players = ["owner", "ann", "bob", "cat"];
    private static readonly string[] Users = [.. Players, "eve"];

    [Fact]
    public void Story_Party_ends_with_the_same_result_for_all()
    {
        var data = new AssetData(["Flood", "Bear", "Pit"], ["Rope", "Jam", "Kite", "Sock", "Pan", "Hat"], null);
        Play(party => new ZoreDuzavuzadeRules(party, data), Move, static game => game.NowStatus);

        static void Move(ZoreDuzavuzadeRules game, Random random)
        {
            // Moves are drawn without regard to phase or turn, so many come at the wrong moment,
            // and the devices must agree all the same. The default takes both 3 and 4, which makes
            // a vote twice as likely as each other move.
            switch (random.Next(5))
            {
                case 0:
                    game.SelectItem([random.Next(3)]);
                    break;
                case 1:
                    game.EndAnswer();
                    break;
                case 2:
                    game.NextRound();
                    break;
                default:
                    game.Vote(random.Next(2) == 0);
                    break;
            }
        }
    }

    [Fact]
    public void Werewolf_ends_with_the_same_result_for_all()
    {
        Play(static party => new OneNightWerewolfRules(party), Move, static game => game.NowStatus);

        static void Move(OneNightWerewolfRules game, Random random)
        {
            switch (random.Next(5))
            {
                case 0:
                    game.Select(AnyOf(Players, random));
                    break;
                case 1:
                    game.PassExplain();
                    break;
                case 2:
                    game.PassVote();
                    break;
                default:
                    game.Confirm();
                    break;
            }
        }
    }

    [Fact]
    public void Word_Party_ends_with_the_same_result_for_all()
    {
        var themes = new Word.ThemeLists(["Sleepy "], ["dinosaur"]);
        Play(party => new Word.GameRules(party, themes), Move, static game => game.NowStatus);

        static void Move(Word.GameRules game, Random random)
        {
            switch (random.Next(4))
            {
                case 0:
                    game.EntryWord($"w{random.Next(9)}");
                    break;
                // While the guard fails, a 1 falls to the default and becomes a vote. The phase
                // passed is the one this device shows, which may lag behind the owner's.
                case 1 when game.Phase != PartyStatus.PhaseBeforeStart:
                    game.Close(game.Phase);
                    break;
                default:
                    game.Vote(AnyOf(Players, random));
                    break;
            }
        }
    }

    private static void Play<T>(Func<Party, T> create, Action<T, Random> move, Func<T, PartyStatus> statusOf)
        where T : class, IPartyGame
    {
        for (var seed = 0; seed < Games; seed++)
        {
            using var live = new TestLive<T>(create, Players);
            // Seeded anew in each trial and before the start, so that what a game draws from here
            // follows from the trial's number and not from the trials before it.
            App.Random.Seed(seed);
            live.Join("eve");
            live.As("owner", static game => game.Start());
            Disturb(live, move, new Random(seed));
            live.Seconds(SecondsToAgree);
            // Only the phase is compared here; the whole status follows once a game has been
            // started again.
            AssertAllShow(static game => $"{game.Phase}");
            live.As("owner", static game => game.Start());
            live.Seconds(4);
            Assert.NotEqual(PartyStatus.PhaseBeforeStart, live.Owner.Phase);
            // Timers and the phase's index are cut out of the JSON first: "timer":12 goes, while
            // "round":2 stays and must match.
            AssertAllShow(game => Changing.Replace(MultiGameUtil.ToJson(statusOf(game)).ToString(), ""));

            void AssertAllShow(Func<T, string> show)
            {
                // Needs a running device for each user, as the lookup throws for one that is
                // missing. That is why Disturb ends by bringing all of them back.
                foreach (var user in Users)
                    Assert.True(show(live[user]) == show(live.Owner), $"Trial {seed}: {user} has {show(live[user])}, the owner {show(live.Owner)}");
            }
        }
    }

    private static void Disturb<T>(TestLive<T> live, Action<T, Random> move, Random random)
        where T : class, IPartyGame
    {
        // Users whose line is closed while their program runs on. Nobody is in this set and in
        // dead at the same time.
        var cut = new HashSet<string>();
        var dead = new HashSet<string>();
        for (var step = 0; step < Moves; step++)
        {
            var user = AnyOf(Users, random);
            var isDead = dead.Contains(user);
            // Of 20 equally likely rolls, 9 are moves, 4 are waits of 1 to 11 seconds and 7 are
            // disturbances. There is no default, so a roll whose guard fails does nothing.
            switch (random.Next(20))
            {
                case < 9 when !isDead:
                    live.As(user, game => move(game, random));
                    break;
                case 9 or 10 or 11 or 12:
                    live.Seconds(random.Next(1, 12));
                    break;
                // The guard also records the cut: Add is true only for a user not yet in the set.
                // Testing isDead first keeps dead users out of it.
                case 13 when !isDead && cut.Add(user):
                    live.Disconnect(user);
                    break;
                case 14 or 15 when cut.Remove(user):
                    live.Reconnect(user);
                    break;
                case 16 when dead.Add(user):
                    // Kill removes the device, so a user left in this set would later be
                    // reconnected without having one.
                    cut.Remove(user);
                    live.Kill(user);
                    break;
                case 17 when dead.Remove(user):
                    live.Join(user);
                    break;
                // RestartRelay reconnects all devices. With somebody cut off, the set would no
                // longer tell who is.
                case 18 when cut.Count == 0:
                    live.RestartRelay();
                    break;
                // The owner has to stay first on stage, since TestLive finds the owner's device by
                // that place, and eve remains a viewer.
                case 19 when user is not ("owner" or "eve"):
                    var others = live.OnStage.Value.Where(id => id != user).ToArray();
                    // Toggles the user's place: ann leaves [owner, ann, bob], and the next time
                    // she is added at the end, giving [owner, bob, ann].
                    live.OnStage.Value = others.Length < live.OnStage.Value.Count ? others : [.. others, user];
                    break;
            }
        }
        // Brings back programs and lines, but not places: who is off stage now stays off for the
        // rest of the trial.
        foreach (var user in dead)
            live.Join(user);
        foreach (var user in cut)
            live.Reconnect(user);
    }

    private static string AnyOf(string[] users, Random random) => users[random.Next(users.Length)];
}
