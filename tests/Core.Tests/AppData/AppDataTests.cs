/*
 * Checks how the data that the host hands over is read: the JSON document, the remote settings,
 * the launch options and the server addresses. The tests feed small texts or objects to the real
 * classes and compare the results. What they mostly fix is the behaviour on missing, null or
 * unreadable input, where a default has to take the place of an exception. ConfigurationAdapter is
 * the one class here that keeps state between calls, so the order of its SetConfiguration calls
 * matters.
 */
namespace Tesmira.Core;

public class AppDataTests
{
    [Fact]
    public void Every_field_of_the_document_is_optional()
    {
        // The null session turns into an empty one, the unknown key is skipped, and the sections
        // that are absent get the defaults checked below.
        var data = AppData.Parse("""{"Session":null,"Unknown":1,"NativeState":{"Coin":5}}""");
        Assert.Equal("", data.Session.SessionToken);
        Assert.Equal(5, data.NativeState.Coin);
        Assert.Equal(GraphicQuality.High, data.Configuration.GraphicQuality);
        Assert.Equal(TargetFrameRate.FPS30, data.Configuration.TargetFrameRate);
        Assert.Empty(data.LaunchOption.ParamDictionary);
    }

    [Fact]
    public void A_null_token_is_empty_and_an_unknown_switch_is_accepted()
    {
        // The entry "new" holds an object instead of a text. It is left out without spoiling its
        // neighbour, so a single entry remains.
        var data = AppData.Parse("""{"Session":{"SessionToken":null},"RemoteConfig":{"new":{"a":1},"feature_youtube_button":"false"}}""");
        Assert.Equal(("", "false"), (data.Session.SessionToken, Assert.Single(data.RemoteConfig).Value));
    }

    [Fact]
    public void The_text_for_developers_holds_no_secret() => Assert.DoesNotContain("secret", GatewayTests.SignedIn("", out _).ToString());

    /// <summary>
    /// The setting is read as a whole number although the property is a float: "1.5" falls back to
    /// 2000 just as the empty text does.
    /// </summary>
    [Theory]
    [InlineData("1500", 1500)]
    [InlineData("1.5", 2000)]
    [InlineData("", 2000)]
    public void A_setting_that_cannot_be_read_keeps_its_default(string text, float expected)
    {
        var config = new RemoteConfig(new Dictionary<string, string> { ["feature_avatar_release_delay_milliseconds"] = text }, DateTime.UtcNow);
        Assert.Equal(expected, config.AvatarReleaseDelayMilliseconds);
        // This switch has no entry at all and counts as on.
        Assert.True(config.AvailableYouTubeButton);
    }

    /// <summary>
    /// The current time in these cases is midnight at the start of the 15th. In the last row the
    /// offsets matter: the start is 23:00 UTC on the day before and the end 01:00 UTC, so midnight
    /// lies between them. An end that cannot be read switches the feature off instead of leaving it
    /// open.
    /// </summary>
    [Theory]
    [InlineData("2026-01-01", "2026-02-01", true)]
    [InlineData("2026-01-16", "2026-02-01", false)]
    [InlineData("2026-01-01", "soon", false)]
    [InlineData("2026-01-15T08:00:00+09:00", "2026-01-14T20:00:00-05:00", true)]
    public void Hand_tracking_is_offered_between_two_dates(string start, string end, bool expected)
    {
        var texts = new Dictionary<string, string> { ["feature_flag_handtracking_startdate"] = start, ["feature_flag_handtracking_enddate"] = end };
        Assert.Equal(expected, new RemoteConfig(texts, new DateTime(2026, 1, 15)).HandTrackingFeatureFlag);
    }

    [Fact]
    public void Launch_options_read_their_details()
    {
        var option = new LaunchOption { Type = "Gacha", Param = """{"Ids":"3,x,7","GroupId":""}""" };
        // The "x" is skipped and the other ids keep their order.
        Assert.Equal([3, 7], GachaLaunchOption.GetIds(option)!);
        Assert.Null(GachaLaunchOption.GetGroupId(option));
        // The type is compared with regard to case, so "closet" is not "Closet".
        Assert.False(ClosetLaunchOption.MatchType(new LaunchOption { Type = "closet" }));
        // The id may come as a JSON number or as a text. Once the type is another one, the result
        // is 0 although Param still holds the id.
        foreach (var id in new[] { "120", "\"120\"" })
        {
            var viewer = new LaunchOption { Type = "ClientRenderingViewer", Param = $$"""{"MediaId":{{id}}}""" };
            Assert.Equal(120, ClientRenderingViewerLaunchOption.GetMediaId(viewer));
            viewer.Type = "Closet";
            Assert.Equal(0, ClientRenderingViewerLaunchOption.GetMediaId(viewer));
        }
    }

    [Fact]
    public void A_new_configuration_drops_earlier_overrides_unless_its_environment_is_unknown()
    {
        var configuration = new ConfigurationAdapter();
        configuration.SetConfiguration(new NativeConfiguration { DebugAppGatewayServerUrl = "http://127.0.0.1:81/gateway/" });
        Assert.Equal("http://127.0.0.1:81/gateway/", configuration.AppGatewayServerUrl);
        // The override replaces the gateway address alone; the storage address still comes from
        // the environment.
        Assert.Equal("https://dev.tesmira.example/pumlo-lab-assets/", configuration.StorageServerUrl);

        // The environment 3 is not a known one. The header is taken over, but the addresses stay
        // as they were, including the override from the first call.
        configuration.SetConfiguration(new NativeConfiguration { Environment = (DeploymentTarget)3, HttpHeaderDestination = "blue" });
        Assert.Equal("blue", configuration.HttpHeaderDestination);
        Assert.Equal("http://127.0.0.1:81/gateway/", configuration.AppGatewayServerUrl);
        // A known environment, here the default one, starts afresh: the header is empty again and
        // the override is gone.
        configuration.SetConfiguration(new NativeConfiguration());
        Assert.Equal("", configuration.HttpHeaderDestination);
        Assert.NotEqual("http://127.0.0.1:81/gateway/", configuration.AppGatewayServerUrl);
    }

    /// <summary>
    /// The override of the gateway counts in Development alone. Elsewhere the gateway address is
    /// built from ServerUrl, and Production has its own folder for assets.
    /// </summary>
    [Theory]
    [InlineData(DeploymentTarget.Development, true, "http://other/", "http://here/pumlo-lab-assets/")]
    [InlineData(DeploymentTarget.QualityAssurance, true, "http://here/gateway/", "http://here/pumlo-lab-assets/")]
    [InlineData(DeploymentTarget.Production, false, "http://here/gateway/", "http://here/origin/")]
    public void Only_the_environment_decides_about_debugging_and_overrides(DeploymentTarget target, bool isDebug, string gateway, string cdn)
    {
        var configuration = new ConfigurationAdapter();
        configuration.SetConfiguration(
            new()
            {
                Environment = target,
                IsDebug = !isDebug,
                ServerUrl = "http://here/",
                DebugAppGatewayServerUrl = "http://other/",
            }
        );
        Assert.Equal((isDebug, gateway, cdn), (configuration.DebugMode, configuration.AppGatewayServerUrl, configuration.CdnUrlPrefix));
    }
}
