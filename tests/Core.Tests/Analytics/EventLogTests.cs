/*
 * Checks which analytics events reach the host and what they look like on arrival. Some tests log
 * through an EventLogger, whose Environment supplies values, and read what the TestHost has
 * collected. Others call the Make methods directly and need no logger. ParametersOf reduces an
 * event to the JSON text of its parameters, so these tests also fix the order of the keys and
 * whether a number is sent as text.
 */
using System.Globalization;
using System.Text.Json;

namespace Tesmira.Core;

public class EventLogTests
{
    [Fact]
    public void An_event_is_sent_only_with_all_its_values_and_a_value_ends_with_its_scope()
    {
        var host = new TestHost();
        var logger = new EventLogger(host);
        logger.Log(EventLogs.SelectTargetFrameRate);
        // The event needs a target frame rate, and none has been set yet, so nothing is sent.
        Assert.Empty(host.Events);

        using (var scope = logger.Environment.CreateScope())
        {
            scope.SetValue(EventEnvironmentValues.TargetFrameRate, 30);
            // A text is refused for this number. SetValue answers false and the earlier 30 stays,
            // as the event below shows.
            Assert.False(scope.SetValue("target_frame_rate", "fast"));
            logger.Log(EventLogs.SelectTargetFrameRate);
        }
        // The scope is disposed by now and has taken its 30 with it, so this call sends nothing
        // and Assert.Single still finds one event.
        logger.Log(EventLogs.SelectTargetFrameRate);

        var sent = (Dictionary<string, object?>)((Dictionary<string, object?>)Assert.Single(host.Events))["param"]!;
        Assert.Equal("select_content", sent["event"]);
        Assert.Equal(
            new Dictionary<string, object?> { ["content_type"] = "graphic_settings", ["target_fps"] = "30" },
            (Dictionary<string, object?>)sent["eventParam"]!
        );
    }

    [Fact]
    public void Errors_are_sent_with_at_most_ten_items_of_ninety_letters()
    {
        // Twelve items go in: 91 letters, a null and the numbers 3 to 12. Ten remain, so item_id10
        // is "10" and 11 and 12 are dropped. The count of 11 is these ten and one further entry.
        var sent =
            (Dictionary<string, object?>)
                NativeEventSystemEventLog.MakeErrorItem("x", [new string('a', 91), null, .. Enumerable.Range(3, 10)])["param"]!;
        var param = (Dictionary<string, object?>)sent["eventParam"]!;
        Assert.Equal((11, 90, "null", "10"), (param.Count, ((string)param["item_id"]!).Length, param["item_id2"], param["item_id10"]));
    }

    [Fact]
    public void A_world_reports_only_from_a_live_whose_match_has_begun()
    {
        var host = new TestHost();
        var logger = new EventLogger(host);
        logger.Environment.SetValue(EventEnvironmentValues.IsWorldVisitor, true);
        logger.Environment.SetValue(EventEnvironmentValues.IsWorldMatchStarted, true);
        // Dropped, because no media id is set yet; the same call two lines below is sent.
        logger.Log(EventLogs.WorldDisappearAvatar, (3, 1.5f));
        logger.Environment.SetValue(EventEnvironmentValues.MediaId, 9);
        logger.Log(EventLogs.WorldDisappearAvatar, (3, 1.5f));
        logger.Environment.SetValue(EventEnvironmentValues.IsWorldMatchStarted, false);
        logger.Log(EventLogs.WorldDisappearAvatar, (3, 1.5f));
        // The match counts as not begun here, which stops the event above but not this one. Its
        // list holds just one id, and the second is sent as 0.
        logger.Log(EventLogs.AvatarGestureEmote, [4]);

        Assert.Equal(
            [
                """{"item_name":"disappear_avatar","media_id":"9","world_role":"visitor","game_id":"3","duration_time":"1.5"}""",
                """{"on_air":true,"gesture_emote_id":4,"sub_gesture_emote_id":0}""",
            ],
            host.Events.Select(ParametersOf)
        );
    }

    [Fact]
    public void An_event_with_a_value_that_throws_is_dropped()
    {
        using var app = TestApp.Start();
        var host = new TestHost();
        var logger = new EventLogger(host);
        // The value is a function that runs when the event is logged. Its exception must not leave
        // Log, or the next line would fail the test.
        logger.Environment.SetValue(EventEnvironmentValues.AmountMoved, () => throw new InvalidOperationException());
        logger.Log(EventLogs.AmountMovedInRoom);
        Assert.Empty(host.Events);
    }

    [Fact]
    public void Unknown_values_are_left_out_of_user_events()
    {
        Assert.Equal("""{"content_type":"mute_button","on":"1"}""", ParametersOf(NativeEventUserEventLog.MakeSelectContentMuteButton(true, 0)));
        // The user type 7 and the last 0 stand for nothing known, so their keys are missing
        // instead of being sent with a made-up value.
        Assert.Equal(
            """{"item_name":"vantor_multi_game","media_id":"5"}""",
            ParametersOf(NativeEventUserEventLog.MakeViewItemVantorMultiGame(5, (MediaUserType)7, 0))
        );
    }

    [Fact]
    public void Numbers_are_sent_with_a_point_even_if_the_users_language_has_a_comma()
    {
        var usersCulture = CultureInfo.CurrentCulture;
        // The invariant culture is read-only, so a clone gets the comma.
        var culture = (CultureInfo)CultureInfo.InvariantCulture.Clone();
        culture.NumberFormat.NumberDecimalSeparator = ",";
        CultureInfo.CurrentCulture = culture;
        try
        {
            Assert.Equal(
                """{"item_name":"media_pipe_average_fps","fps":"29.5"}""",
                ParametersOf(NativeEventUserEventLog.MakeViewItemMediaPipeAverageFps(29.5f))
            );
        }
        finally
        {
            // The culture would otherwise stay on this thread and could change the results of
            // later tests.
            CultureInfo.CurrentCulture = usersCulture;
        }
    }

    private static string ParametersOf(object sent) => JsonSerializer.SerializeToNode(sent)!["param"]!["eventParam"]!.ToJsonString();
}
