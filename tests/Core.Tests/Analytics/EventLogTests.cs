namespace Tesmira.Core;

public class EventLogTests
{
    [Fact]
    public void An_event_waits_for_what_it_needs_and_values_go_with_their_scope()
    {
        var host = new TestHost();
        var logger = new EventLogger(host);
        logger.Log(EventLogs.SelectTargetFrameRate);
        Assert.Empty(host.Events);

        using (var scope = logger.Environment.CreateScope())
        {
            scope.SetValue(EventEnvironmentValues.TargetFrameRate, 30);
            Assert.False(scope.SetValue("target_frame_rate", "fast"));
            logger.Log(EventLogs.SelectTargetFrameRate);
        }
        logger.Log(EventLogs.SelectTargetFrameRate);

        var sent = (Dictionary<string, object?>)((Dictionary<string, object?>)Assert.Single(host.Events))["param"]!;
        Assert.Equal("select_content", sent["event"]);
        Assert.Equal(
            new Dictionary<string, object?> { ["content_type"] = "graphic_settings", ["target_fps"] = "30" },
            (Dictionary<string, object?>)sent["eventParam"]!
        );
    }

    [Fact]
    public void Errors_send_ten_items_of_ninety_letters_at_most()
    {
        var sent =
            (Dictionary<string, object?>)
                NativeEventSystemEventLog.MakeErrorItem("x", [new string('a', 91), null, .. Enumerable.Range(3, 10)])["param"]!;
        var param = (Dictionary<string, object?>)sent["eventParam"]!;
        Assert.Equal((11, 90, "null", "10"), (param.Count, ((string)param["item_id"]!).Length, param["item_id2"], param["item_id10"]));
    }
}
