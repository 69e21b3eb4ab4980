namespace Tesmira.Desktop;

/// <summary>What a viewer sees when the live ends: whose it was, with thanks and a button to follow them.</summary>
internal sealed class LiveFarewell : PersonSheet
{
    public override void Install() => Host.WindowOpened.Subscribe(_ => Hide()).AddTo(this);

    public Task OpenAsync(string pumloId) => TryAsync(ShowAsync(pumloId));

    private async Task ShowAsync(string pumloId)
    {
        var person = await Host.AwaitWithSpinnerAsync(FetchAsync(pumloId));
        Open(Text(Label.LiveWatchThanks), Text(Label.LiveWatchEnded));
        AddFollowButton(AddRow(person.Streamer.Nickname, faceUrl: person.Streamer.IconUrl), person);
    }
}
