namespace Tesmira.Features;

public class DirectStartTests
{
    private const string Game5 = """{"LiveGame":"{\"gameId\":5}"}""";

    /// <summary>A user who starts a live from the host while still on air keeps the running one, unless the host asks for another kind.</summary>
    [Theory]
    [InlineData("DirectPlayLiveGame", Game5, 5, Media.CollabAcceptanceTypeDefault, false)]
    [InlineData("DirectPlayLiveGame", Game5, 6, Media.CollabAcceptanceTypeDefault, true)]
    [InlineData("DirectPlayLiveGame", "{}", 6, Media.CollabAcceptanceTypeDefault, false)]
    [InlineData("DirectRandomCollabLive", "{}", 5, Media.CollabAcceptanceTypeRandom, false)]
    [InlineData("DirectRandomCollabLive", "{}", 5, Media.CollabAcceptanceTypeDefault, true)]
    [InlineData("Gacha", Game5, 6, Media.CollabAcceptanceTypeDefault, false)]
    public void A_running_live_ends_only_when_the_host_asks_for_another_kind(string type, string details, int playing, int acceptance, bool isOther)
    {
        using var app = Engine.TestApp.Start();
        var option = new LaunchOption { Type = type, Param = details };
        var media = new Media { PlayingGameId = playing, CollabAcceptanceType = acceptance };
        Assert.Equal(isOther, DirectStartLiveLaunchOptions.ShouldChangeMedia(option, media));
    }
}
