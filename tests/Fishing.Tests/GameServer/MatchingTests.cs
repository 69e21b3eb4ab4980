/*
 * Checks how players find an opposing team and how a search ends when none turns up or a server is
 * too slow. Most of the work goes through Search, which signs a host's team up and returns while
 * the search is still running; a test then lets the harbour run until Status leaves InMatching.
 * One test plays the game server itself on a local socket. Each test gets its own harbour,
 * disposed of after it.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Tesmira.LocalServers;

namespace Tesmira.Fishing;

public sealed class MatchingTests : IDisposable
{
    private readonly Harbour _harbour = new();

    public void Dispose() => _harbour.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(20)] // Another tier, so each makes a room.
    public void Two_lives_find_each_other_at_once(int riosLevel)
    {
        var anna = _harbour.SignIn("anna");
        var ben = _harbour.Guest("ben");
        var rio = _harbour.SignIn("rio");
        var lives = _harbour.Get<Lives>();
        // Rio opens a live of their own, so the two searches come from different hosts.
        rio.Manager.Initialize(1, lives.Begin(lives.Create(rio.Id, "Rivals", new LiveRules(GuestsLimit: 3), "").Id, rio.Id).Id, "en");
        _harbour.Command($"angler-level {riosLevel}", rio);
        // The stranger is no guest of anna's live and must be missing from the teams below.
        using var first = Search(anna, 200, ben.Id, "stranger");
        using var second = Search(rio, 200);
        var startTime = Engine.App.Time.Now;
        _harbour.Until(() => first.Status.CurrentValue != MatchingStatus.InMatching && second.Status.CurrentValue != MatchingStatus.InMatching);
        // Both searches may take 200 seconds, so an end within 2 cannot be their timeout.
        Assert.InRange(Engine.App.Time.Now - startTime, 0, 2);
        Assert.All(
            [first, second],
            search =>
            {
                Assert.Equal(MatchingStatus.Finished, search.Status.CurrentValue);
                // Seen from anna in both results, so the teams must come out the same whichever
                // side searched.
                var (own, opposing) = search.MatchingResult!.TeamsFor(anna.Id);
                Assert.Equal(
                    [
                        [anna.Id, ben.Id],
                        [rio.Id],
                    ],
                    [own.AllUserIds, opposing.AllUserIds]
                );
                // Search passes a total level of 1 in either case, so a 20 here has to come from
                // the server.
                Assert.Equal(riosLevel, search.MatchingResult.UserBattleList!.Single(user => user.UserId == rio.Id).Level);
            }
        );
    }

    [Fact]
    public void A_search_without_opponents_times_out()
    {
        using var search = Search(_harbour.SignIn("anna"), 20);
        _harbour.App.Frames(1300);
        _harbour.Until(() => search.Status.CurrentValue != MatchingStatus.InMatching);
        Assert.Equal(MatchingStatus.Timeout, search.Status.CurrentValue);
    }

    [Fact]
    public void A_game_server_has_five_seconds_to_connect_and_to_accept()
    {
        // Port 0 lets the system choose a free port.
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var address = (IPEndPoint)server.LocalEndpoint;
        using var search = new VodoMatchingService(_harbour.SignIn("anna").Api, new());
        var joining = search.TryToJoinRoom(new(), "1", new(address.Address.ToString(), address.Port), default);
        using var link = server.AcceptTcpClient();
        _harbour.App.Seconds(4);
        Say("{}");
        _harbour.Until(() => Heard().Contains("MatchingRequest"));
        // 4 seconds before the first answer and 2 after it make 6. Each wait alone is under five,
        // so the limit must span both, and the acceptance below comes too late.
        _harbour.App.Seconds(2);
        Say("""{"key":"Matching_Accept"}""");
        Assert.False(_harbour.Finish(joining));

        // A zero byte ends each frame.
        void Say(string frame) => link.Client.Send([.. Encoding.UTF8.GetBytes(frame), 0]);

        string Heard()
        {
            // Asks for no more than has arrived, because Receive would block on an empty socket
            // and the app could not run on.
            var bytes = new byte[link.Available];
            return Encoding.UTF8.GetString(bytes, 0, link.Available == 0 ? 0 : link.Client.Receive(bytes));
        }
    }

    /// <summary>
    /// Zoe belongs to rio's team but is never listed, and so is left out. With nobody listed, the
    /// team's host alone stands in.
    /// </summary>
    [Theory]
    [InlineData("rio eve anna", "rio eve")]
    [InlineData("eve", "eve")]
    [InlineData("", "rio")]
    public void A_match_always_has_an_opponent(string listed, string opponents)
    {
        var users = listed.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(id => new MatchingUserInfo(id, 3, null));
        var match = new MatchingResult(new("1", 1, 1, "anna", null), new("2", 1, 2, "rio", ["eve", "zoe"]), [.. users]);
        Assert.Equal(opponents.Split(' '), match.OpponentsOf("anna").Select(user => user.UserId));
    }

    [Fact]
    public void A_profile_picture_that_cannot_be_loaded_does_not_block_the_search()
    {
        var anna = _harbour.SignIn("anna");
        // Makes the image requests fail with a server error; the icon must then be null, without
        // an exception.
        _harbour.Command("fault images/=500");
        var errors = new ErrorHandler();
        using var images = new NetworkImageCacheService(new(new Core.HttpClient()), new(anna.Gateway, errors), errors);
        using var resources = new VodoResourceManager(null!, images);
        Assert.Null(_harbour.Finish(resources.LoadAvatarIcon(anna.Id, Defines.ImageSize, default)));
    }

    private VodoMatchingService Search(Harbour.Client host, int seconds, params string[] members)
    {
        var search = new VodoMatchingService(host.Api, host.Ask(api => api.PostUserTokenCreate("none")));
        // Waits for the sign-up, not for an opponent. The caller watches Status and disposes of
        // the service.
        _harbour.Finish(search.StartMatching(host.Id, members, default, seconds, totalLevel: 1, isInFallBackSequence: false));
        return search;
    }
}
