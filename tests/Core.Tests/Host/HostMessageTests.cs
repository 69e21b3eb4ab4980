/*
 * Checks the messages exchanged with the native host in both directions. Incoming ones pass
 * through RawNativeMessageReceiver, whose Broadcaster holds them back until StartPublishing, and
 * NativeEventInput.Parse turns a JSON text into a typed event or null. Outgoing ones are built by
 * NativeEventOutput, and their serialized names and value types are compared with what is
 * expected.
 */
using System.Text.Json;

namespace Tesmira.Core;

public class HostMessageTests
{
    /// <summary>
    /// Letter case differs from the enum names on purpose, and param is an array rather than an
    /// object: it must still parse, with an empty Param.
    /// </summary>
    private const string Launch = """{"name":"vantor","action":"LAUNCH","param":[1]}""";

    [Fact]
    public void Early_messages_are_buffered_in_order_until_publishing_starts()
    {
        using var app = TestApp.Start();
        var receiver = new SceneObject("Host").Add<RawNativeMessageReceiver>();
        var received = new List<string>();
        receiver.SendEventFromNativeContext("1");
        receiver.OnPermissionResult("2");
        receiver.SendEventFromNativeContext("3");
        // Both channels write to one list, which shows that the order is kept across them.
        // Subscribing alone releases nothing.
        receiver.Broadcaster.OnSendContextFromNative.Subscribe(received.Add);
        receiver.Broadcaster.OnPermissionResult.Subscribe(received.Add);
        Assert.Empty(received);

        receiver.Broadcaster.StartPublishing();
        receiver.SendEventFromNativeContext("4");
        // Starting again must not deliver the buffered messages a second time.
        receiver.Broadcaster.StartPublishing();
        Assert.Equal(["1", "2", "3", "4"], received);
    }

    [Fact]
    public void A_second_receiver_is_destroyed_and_the_first_stays()
    {
        using var app = TestApp.Start();
        var first = new SceneObject("Host").Add<RawNativeMessageReceiver>();
        var second = new SceneObject("Host").Add<RawNativeMessageReceiver>();
        // The second receiver is gone once frames have run, so Alive is read after them.
        app.Frames();
        Assert.False(second.Alive);
        Assert.Same(first, RawNativeMessageReceiver.Instance);
    }

    /// <summary>
    /// Name and action must both be known names given as strings. "22" in quotes is refused too,
    /// although Enum.TryParse would accept digits.
    /// </summary>
    [Theory]
    [InlineData(Launch, true)]
    [InlineData("null", false)]
    [InlineData("""{"name":"Vantor"}""", false)]
    [InlineData("""{"name":22,"action":"Launch"}""", false)]
    [InlineData("""{"name":"22","action":"Launch"}""", false)]
    [InlineData("""{"name":"Nobody","action":"Launch"}""", false)]
    public void Only_known_events_are_read(string text, bool known)
    {
        var input = NativeEventInput.Parse(text);
        Assert.Equal(known, input is not null);
        if (input is not null)
            Assert.Equal((NativeEventInput.Name.Vantor, NativeEventInput.Action.Launch, 0), (input.EventName, input.EventAction, input.Param.Count));
    }

    [Fact]
    public void Event_parameters_keep_their_types()
    {
        var input = NativeEventInput.Parse(
            """{"name":"World","action":"Notify","param":{"a":1,"b":1.5,"c":true,"d":"x","e":null,"f":[3,null,5]}}"""
        )!;
        // The values are compared as boxed objects, so the type counts: a whole number must come
        // back as long, since a boxed int 1 would not equal 1L.
        Assert.Equal([1L, 1.5, true, "x", null], [.. "abcde".Select(key => input.Param[key.ToString()])]);
        // The null inside the array is skipped, and a value that is no list, such as "x", gives an
        // empty list instead of an exception.
        Assert.Equal([3L, 5L], NativeEventInput.ToList<long>(input.Param["f"]));
        Assert.Empty(NativeEventInput.ToList<long>(input.Param["d"]));
    }

    [Fact]
    public void Events_to_the_host_have_the_expected_names_and_types()
    {
        // Declaring the parameter as object makes the serializer use the runtime type, so the
        // event's own properties are written.
        static string Json(object output) => JsonSerializer.Serialize(output);
        // An event without parameters leaves "param" out altogether instead of writing null.
        Assert.Equal("""{"name":"State","action":"RequestUpdate"}""", Json(NativeEventOutput.MakeStateRequestUpdateEvent()));
        Assert.Equal(
            """{"name":"ClientRenderingStreamer","action":"Start","param":{"mediaId":"7"}}""",
            Json(NativeEventOutput.MakeClientRenderingStreamerStartEvent(7))
        );
        // Here mediaId is a number, while the streamer event above sends the same 7 as a string;
        // the two must not be unified.
        Assert.Equal(
            """{"name":"StreamingDetails","action":"Open","param":{"mediaId":7}}""",
            Json(NativeEventOutput.MakeStreamingDetailsOpenEvent(7))
        );
        Assert.Contains("\"sustained\":1", Json(NativeEventOutput.MakeHapticsEvent(1, 1, 0.5f)));
    }
}
