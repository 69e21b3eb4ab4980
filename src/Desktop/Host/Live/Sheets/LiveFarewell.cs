using Owner = Tesmira.Tesmira.Api.LiveStatusGetResponse.Types.Media.Types.MediaStreamer;

namespace Tesmira.Desktop;

/// <summary>What a viewer sees when the live ends: whose it was, with thanks and a button to follow them.</summary>
internal sealed class LiveFarewell : PersonSheet
{
    public override void Install() => Host.WindowOpened.Subscribe(_ => Hide()).AddTo(this);

    public Task OpenAsync(Owner owner)
    {
        Open(Text(Label.LiveWatchThanks), Text(Label.LiveWatchEnded));
        return TryAsync(OfferToFollowAsync(AddRow(owner.Username, faceUrl: owner.IconUrl), owner.PumloId));
    }

    private async Task OfferToFollowAsync(SceneObject row, string pumloId)
    {
        await FetchBlockedAsync();
        var person = await FetchAsync(pumloId);
        if (row != null && !IsBlocked(pumloId))
            AddFollowButton(row, person);
    }
}
