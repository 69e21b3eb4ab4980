namespace Tesmira.Desktop;

/// <summary>Other users, and whom of them the user follows. Several sheets can show the same person, so each response reaches all of them.</summary>
internal sealed class People : HostHandler
{
    private readonly Subject<StreamerUserResponse> _received = new();

    public Observable<StreamerUserResponse> Watch(string pumloId) => _received.Where(person => person.Streamer.PumloId == pumloId);

    public Task<StreamerUserResponse> FetchAsync(string pumloId) => CallAsync("v1/streamer/get", new { pumloId });

    public Task SetFollowingAsync(string pumloId, bool isFollowing) =>
        CallAsync(isFollowing ? "v1/streamer/follow" : "v1/streamer/unfollow", new { targetPumloId = pumloId });

    private async Task<StreamerUserResponse> CallAsync(string path, object body)
    {
        var person = await Host.AwaitWithSpinnerAsync(Host.CallAsUserAsync<StreamerUserResponse>(path, body, Lifetime));
        _received.OnNext(person);
        return person;
    }
}
