/*
 * Shows the state, last traffic and log of the live's websocket services, grouped into channels by
 * URL. Build makes one row for each channel and starts RecordTraffic, which compares byte counters
 * on every frame and stores times in the channels. Refresh, called by the base class at its slower
 * interval, only turns those values into text.
 */
using System.Net.WebSockets;

namespace Tesmira.DevTools;

/// <summary>The live's four websocket channels: their state, their last traffic and their logs, since this panel was first shown.</summary>
public sealed class WebSocketDebugUI : LiveRolePanel
{
    private const int LogCount = 13;

    /// <summary>
    /// Indexed by the enum value, so Build has to add the channels in enum order from 0.
    /// </summary>
    private readonly List<Channel> _channels = [];
    /// <summary>
    /// Entry i holds the last counters of service i, which relies on services keeping their
    /// positions in the list.
    /// </summary>
    private readonly List<(long Sent, long Received)> _traffic = [];

    [Inject]
    private readonly WebSocketServiceListService _webSockets;

    public enum WebSocketDebugType
    {
        /// <summary>
        /// Lies outside the channel list, so ChannelOf gives null for it.
        /// </summary>
        Unknown = -1,
        Comment,
        Sarnet,
        Collab,
        MultiGame,
    }

    /// <summary>
    /// The order decides when several parts match: a URL with both "collab" and "comment" is
    /// Collab. Matching is case-sensitive.
    /// </summary>
    public static WebSocketDebugType GetType(string url) =>
        url.Contains("sarnet") || url.Contains("/stream/") ? WebSocketDebugType.Sarnet
        : url.Contains("collab") || url.Contains("vossel") || url.Contains("/talk/") ? WebSocketDebugType.Collab
        : url.Contains("comment") ? WebSocketDebugType.Comment
        : url.Contains("multigame") || url.Contains("/play/") ? WebSocketDebugType.MultiGame
        : WebSocketDebugType.Unknown;

    /// <summary>
    /// Precision falls with age: 0.04 gives two decimals, 3.27 becomes 3.3, and 12.9 is cut to 12.
    /// Null means that no traffic has been seen.
    /// </summary>
    internal static string Ago(double? seconds) =>
        seconds switch
        {
            null => "未受信",
            < 0.1 => FormattableString.Invariant($"{seconds:0.00}秒前"),
            < 5 => FormattableString.Invariant($"{seconds:0.0}秒前"),
            _ => $"{(long)seconds}秒前",
        };

    protected override void Build()
    {
        base.Build();
        Title.Text = Text("show_web_socket_debug_window");
        for (var type = WebSocketDebugType.Comment; type <= WebSocketDebugType.MultiGame; type++)
        {
            var row = Content.AddRow($"{type}Channel");
            row.AddText("Name", $"{type}");
            _channels.Add(new Channel(row.AddText("State"), row.AddText("Sent"), row.AddText("Received"), new(Content.AddColumn("Log"), LogCount)));
        }
        App.Frame.Each(Stage.Update).Subscribe(_ => RecordTraffic()).AddTo(this);
    }

    protected override void Refresh()
    {
        base.Refresh();
        foreach (var channel in _channels)
        {
            channel.State.Text = channel.Service?.State is { } state and not WebSocketState.None ? $"{state}" : "未取得";
            // While LastSend is null the difference is null as well, which Ago shows as nothing
            // received yet.
            channel.Sent.Text = "↑ " + Ago(App.Time.Real - channel.LastSend);
            channel.Received.Text = "↓ " + Ago(App.Time.Real - channel.LastReceive);
        }
    }

    /// <summary>Reads the services' counters, so that they need not know this panel.</summary>
    private void RecordTraffic()
    {
        var services = _webSockets.GetAllWebSocketServices();
        for (var i = 0; i < services.Count; i++)
        {
            var service = services[i];
            // A service beyond the known entries is new. Its counters are taken as the baseline,
            // so bytes moved before now do not count as fresh traffic.
            if (i == _traffic.Count)
                Follow(service);
            if (ChannelOf(service) is not { } channel)
                continue;
            // If several services share a channel, the last in the list gives the state, while
            // traffic on any of them updates the times.
            channel.Service = service;
            if (service.BytesSent != _traffic[i].Sent)
                channel.LastSend = App.Time.Real;
            if (service.BytesReceived != _traffic[i].Received)
                channel.LastReceive = App.Time.Real;
            _traffic[i] = (service.BytesSent, service.BytesReceived);
        }
    }

    private void Follow(WebSocketService service)
    {
        _traffic.Add((service.BytesSent, service.BytesReceived));
        // The channel is looked up for each line, because the URL may point elsewhere by then. If
        // it matches no channel, the line goes to the one that last held this service.
        service
            .OnLog.Subscribe(line =>
                (ChannelOf(service) ?? _channels.Find(known => known.Service == service))?.Log.AddText(Masked(line), Color.Black)
            )
            .AddTo(this);
    }

    private Channel? ChannelOf(WebSocketService service) => _channels.ElementAtOrDefault((int)GetType(service.Url));

    private sealed record Channel(TextGraphic State, TextGraphic Sent, TextGraphic Received, DebugTextLog Log)
    {
        public WebSocketService? Service { get; set; }
        public double? LastSend { get; set; }
        public double? LastReceive { get; set; }
    }
}
