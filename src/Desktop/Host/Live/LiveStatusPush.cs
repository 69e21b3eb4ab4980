using Google.Protobuf;
using Guest = Tesmira.Tesmira.Api.LiveStatusGetResponse.Types.Media.Types.Collab.Types.Guest;

namespace Tesmira.Desktop;

/// <summary>
/// Once a second, polls the status of the live that the user broadcasts or watches, and sends it to the view. A viewer's view has no other source.
/// An owner's view polls too, so it gets a status only if that has changed or holds requests to join.
/// </summary>
internal sealed class LiveStatusPush : HostHandler
{
    private readonly Subject<Api.LiveStatusGetResponse?> _status = new();
    private CancellationTokenSource? _following;

    /// <summary>Null when the servers know no such live.</summary>
    public Observable<Api.LiveStatusGetResponse?> Status => _status;

    /// <summary>Who is on stage beside the owner.</summary>
    public IReadOnlyList<Guest> Guests { get; private set; } = [];

    public override void Install()
    {
        On("ClientRenderingStreamer", "Start", viewEvent => Follow(int.Parse(viewEvent.Text("mediaId")), isViewer: false));
        On("ClientRenderingStreamer", "Finish", _ => Stop());
        On("VantorView", "Close", _ => Stop());
    }

    public void Follow(int mediaId, bool isViewer) => FollowAsync(mediaId, isViewer, CancellationTokenSourceHelper.Recreate(ref _following)).Forget();

    protected override void OnDestroy() => Stop();

    private void Stop() => CancellationTokenSourceHelper.SafeRelease(ref _following);

    private async Task FollowAsync(int mediaId, bool isViewer, CancellationToken cancel)
    {
        Guests = [];
        Api.LiveStatusGetResponse? lastSent = null;
        await foreach (var status in Host.PollStatusAsync("v2/live/status/get", new { mediaId }, Api.LiveStatusGetResponse.Parser, cancel))
        {
            // Requests to join are sent every time: the view ignores new ones while it answers another, and somebody who asks again right after a
            // refusal leaves the status as it was.
            if (status != null && (isViewer || !status.Equals(lastSent) || status.Media?.Collab?.Requests.Count > 0))
            {
                lastSent = status;
                Host.SendToView("LiveStatus", "Notify", new { protobufBase64 = Convert.ToBase64String(status.ToByteArray()) });
            }
            Guests = status?.Media?.Collab?.Guests ?? [];
            _status.OnNext(status);
        }
    }
}
