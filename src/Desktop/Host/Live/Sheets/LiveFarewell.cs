using Owner = Tesmira.Tesmira.Api.LiveStatusGetResponse.Types.Media.Types.MediaStreamer;

namespace Tesmira.Desktop;

/// <summary>What a viewer sees when the live ends: whose it was, with thanks, a button to follow them, and the way to their next live.</summary>
internal sealed class LiveFarewell : PersonSheet
{
    public override void Install() => Host.WindowOpened.Subscribe(_ => Hide()).AddTo(this);

    public Task OpenAsync(Owner owner)
    {
        Open(Text(Label.LiveWatchThanks), Text(Label.LiveWatchEnded));
        var row = AddPerson(owner.PumloId, owner.Username, owner.IconUrl);
        AwaitLive(owner.PumloId, owner.Username);
        return OfferToFollowAsync(row, owner.PumloId);
    }

    /// <summary>Nobody has asked for this, so nobody waits for it, and the thanks stand alone while the servers don't answer.</summary>
    private async Task OfferToFollowAsync(SceneObject row, string pumloId)
    {
        try
        {
            var fetching = CallAsync<StreamerUserResponse>("v1/streamer/get", new { pumloId });
            await ReadBlockedAsync();
            var person = await fetching;
            if (row != null && !IsBlocked(pumloId))
                AddFollowButton(row, person);
        }
        catch (HttpRequestException) { }
    }
}
