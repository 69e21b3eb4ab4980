namespace Tesmira.Desktop;

/// <summary>A running live as the servers know it, and who is on stage. Its owner also sees who has come to watch, whether they write or not.</summary>
internal sealed class StreamingDetails : PersonSheet
{
    /// <summary>On the first of April there may be many more, whose faces on the screen lead to their profiles.</summary>
    private const int MaxGuests = 3;

    /// <summary>In the smallest window, the sheet's title stays below its upper edge.</summary>
    private const int MaxVisibleRows = 8;

    /// <summary>The panel can still be tapped while the live ends; the event then has no media id and is ignored.</summary>
    public override void Install()
    {
        On("StreamingDetails", "Open", viewEvent => viewEvent.Number("mediaId") is > 0 and var mediaId ? OpenAsync(mediaId) : Task.CompletedTask);
        On("VantorView", "Close", _ => Hide());
    }

    public Task OpenAsync(int mediaId) => TryAsync(ShowAsync(mediaId));

    private static string OnOrOff(bool isOn) => Text(isOn ? Label.StreamingSettingsLabelOn : Label.StreamingSettingsLabelOff);

    private async Task ShowAsync(int mediaId)
    {
        var live = await Host.AwaitWithSpinnerAsync(Host.Servers.GetAsync<Live>($"lives/{mediaId}", Lifetime));
        var viewers = Host.IsUser(live.Owner)
            ? await Host.AwaitWithSpinnerAsync(Host.Servers.GetAsync<Viewer[]>($"lives/{mediaId}/viewers", Lifetime))
            : [];
        var owner = await Host.AwaitToOpenAsync(FetchAsync(live.Owner));
        Open(Text(Label.HostOnAir), live.Title);
        AddFollowButton(AddPerson(live.Owner, owner.Streamer.Nickname, owner.Streamer.IconUrl), owner);
        foreach (var guest in Host.Get<LiveStatusPush>().Guests.Take(MaxGuests))
            AddPerson(guest.PumloId, guest.Username, guest.IconUrl);
        ShowElapsedAsync(AddRow(Text(Label.HostResultsTime)).Find("Value")!.Require<TextGraphic>(), live.BeginTime).Forget();
        AddRow(Text(Label.HostResultsLikes), Number(live.Likes));
        AddRow(Text(Label.LiveMaximumParticipants), Number(live.Rules.GuestsLimit));
        AddRow(Text(Label.StreamingPrepareListMainTextLimitUnder18), OnOrOff(live.Rules.IsAgeRestricted));
        AddRow(Text(Label.LiveViewersSoFar), Number(live.WatchCount));
        // Also those who are on stage by now: below their number, nobody may seem to be missing.
        foreach (var viewer in viewers)
            AddPerson(viewer.Id, viewer.Name, viewer.IconUrl, viewer.HasLeft ? Text(Label.HostViewerLeft) : "");
        LimitHeight(MaxVisibleRows);
        ScrollToTop();
    }

    /// <summary>Counts on until the sheet closes, or opens again with other rows.</summary>
    private async Task ShowElapsedAsync(TextGraphic time, DateTimeOffset beginTime)
    {
        while (IsShown)
        {
            time.Text = (DateTimeOffset.UtcNow - beginTime).ToString(@"h\:mm\:ss");
            await App.Frame.Delay(1, time.Lifetime, Clock.Real);
        }
    }

    private sealed record Live(string Owner, string Title, DateTimeOffset BeginTime, int WatchCount, int Likes, Rules Rules);

    private sealed record Viewer(string Id, string Name, string IconUrl, bool HasLeft);

    private sealed record Rules(int GuestsLimit, bool IsAgeRestricted);
}
