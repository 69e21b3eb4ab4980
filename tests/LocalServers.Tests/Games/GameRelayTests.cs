/*
 * Tests the relay that passes game frames between the devices of a live, without network or
 * servers. Each Device joins the relay as a user and records the frames it is given, so a test
 * sends frames from one device and looks at what the others heard. The relay's owner can start a
 * match, announce phases and end the match, while other users' attempts at these must reach
 * nobody.
 */
using System.Text;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class GameRelayTests
{
    private const string Phase = """{"version":1,"type":"gamePhase","game":{"phase":{"round":2}}}""";
    /// <summary>
    /// xUnit makes a new instance of the class for each test case, so no match or phase carries
    /// over from one to the next.
    /// </summary>
    private readonly GameRelay _relay = new("owner", TimeProvider.System);

    [Fact]
    public void A_command_reaches_the_others_with_its_true_sender()
    {
        var owner = new Device(_relay, "owner");
        var ann = new Device(_relay, "ann");
        ann.Send("""{"type":"gameCommand","sender":"owner","game":{"command":{"taps":7}}}""");

        Assert.Equal("ann", (string?)owner.Heard[^1]["sender"]);
        Assert.Equal(7, (int)owner.Heard[^1]["game"]!["command"]!["taps"]!);
        // The one frame is what ann got on joining, so her own command is not echoed to her.
        Assert.Single(ann.Heard);
    }

    /// <summary>
    /// ID stands for the running match's id, so ann's frames with it cannot be refused for naming a
    /// wrong match, only for who sent them. The owner's frames are refused for their content:
    /// another match's id, an array in place of an object, a repeated key, a type that is a number,
    /// and cut-off JSON.
    /// </summary>
    [Theory]
    [InlineData("ann", Phase)]
    [InlineData("ann", """{"type":"systemMatchEnd","system":{"matchEnd":{"id":"ID"}}}""")]
    [InlineData("ann", """{"type":"systemMatchMemberUpdateRequest","system":{"matchMemberUpdateRequest":{"id":"ID","members":[]}}}""")]
    [InlineData("ann", """{"type":"systemMatchRequest","system":{"matchRequest":{"owner":"ann","members":[]}}}""")]
    [InlineData("owner", """{"type":"systemMatchEnd","system":{"matchEnd":{"id":"older"}}}""")]
    [InlineData("owner", """{"type":"systemMatchEnd","system":[]}""")]
    [InlineData("owner", """{"type":"gamePhase","type":"gamePhase"}""")]
    [InlineData("owner", """{"type":5}""")]
    [InlineData("owner", "{")]
    public void Forbidden_or_malformed_commands_are_not_forwarded(string user, string frame)
    {
        var owner = new Device(_relay, "owner");
        var sender = new Device(_relay, user);
        var watcher = new Device(_relay, "ben");
        owner.RequestMatch("\"ann\"");
        // Counted after the match request, because that request itself sends the watcher an
        // update.
        var count = watcher.Heard.Count;

        sender.Send(frame.Replace("ID", (string?)owner.Match["id"]));

        Assert.Equal(count, watcher.Heard.Count);
    }

    [Fact]
    public void Late_joiners_get_the_latest_phase_until_the_match_ends()
    {
        var owner = new Device(_relay, "owner");
        owner.RequestMatch("\"ann\"");
        owner.Send(Phase);

        var ann = new Device(_relay, "ann");
        // The order matters: a late joiner learns of the match before the phase that is played in
        // it.
        Assert.Equal(["systemConnectionResult", "systemMatchUpdate", "gamePhase"], ann.Heard.Select(frame => (string?)frame["type"]));
        Assert.True((bool)owner.Match["members"]![0]!["isConnected"]!);
        _relay.Leave(ann.Peer);
        Assert.False((bool)owner.Match["members"]![0]!["isConnected"]!);

        owner.Send("""{"type":"systemMatchEnd","system":{"matchEnd":{"id":"ID"}}}""".Replace("ID", (string?)owner.Match["id"]));
        Assert.Equal("matchEnd", (string?)owner.Match["status"]);
        // With the match over, a newcomer hears one frame instead of ann's three, so neither the
        // match nor its last phase is repeated.
        Assert.Single(new Device(_relay, "ben").Heard);

        owner.RequestMatch("\"ben\",\"ann\"");
        Assert.Equal(["ben", "ann"], owner.Match["members"]!.AsArray().Select(member => (string?)member!["pumloId"]));
    }

    private sealed class Device
    {
        private readonly GameRelay _relay;

        public Device(GameRelay relay, string user)
        {
            _relay = relay;
            // Heard is initialised before the constructor's body runs, so the frames that arrive
            // during Join are recorded too.
            Peer = new GamePeer(user, frame => Heard.Add(JsonNode.Parse(frame)!));
            relay.Join(Peer);
        }

        public GamePeer Peer { get; }
        public List<JsonNode> Heard { get; } = [];
        /// <summary>
        /// Searched anew at each use, so it gives the latest update heard. It throws if the device
        /// has heard none.
        /// </summary>
        public JsonNode Match => Heard.Select(frame => frame["system"]?["matchUpdate"]).Last(match => match is not null)!;

        public void Send(string frame) => _relay.Receive(Peer, Encoding.UTF8.GetBytes(frame));

        /// <summary>
        /// The members come as the inside of a JSON array, quotes included: "ben","ann" becomes
        /// ["ben","ann"].
        /// </summary>
        public void RequestMatch(string members) =>
            Send("""{"type":"systemMatchRequest","system":{"matchRequest":{"members":[LIST]}}}""".Replace("LIST", members));
    }
}
