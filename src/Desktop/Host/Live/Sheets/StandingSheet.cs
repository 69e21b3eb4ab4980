/*
 * Answers the view's badge taps by asking the servers for one shared standing and filling the
 * sheet with the part that the tapped badge stands for. Each page goes through FetchAsync, which
 * takes the sheet's exclusive token, so a missions page that was polling gives way to it. Only the
 * missions page then goes on: it polls with a token of its own and redraws when the answer
 * differs. A claim ends by loading the missions page anew.
 */
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>The pages behind the overlay's badges: the score of the day, the ranking of the week, the missions.</summary>
internal sealed class StandingSheet : RowSheet
{
    private const float SecondsBetweenPolls = 2;

    public override void Install()
    {
        On("RankDetails", "Open", _ => TryAsync(ShowScoreAsync()));
        On("BroadcasterEventView", "Open", _ => TryAsync(ShowRankingAsync()));
        On("Missions", "Open", _ => TryAsync(ShowMissionsAsync()));
    }

    /// <summary>For a page that takes the place of the one before, which is no longer kept up to date.</summary>
    private async Task<Standing> FetchAsync()
    {
        // The token is taken only after the answer has arrived, so a failed request leaves the
        // page before it as it was, still followed.
        var standing = await Host.AwaitToOpenAsync(CallStandingAsync());
        this.AcquireExclusiveToken();
        return standing;
    }

    private Task<Standing> CallStandingAsync() => CallAsync<Standing>("v1/live/standing", new { });

    private async Task ShowScoreAsync()
    {
        var today = (await FetchAsync()).Today;
        Open(Text(Label.HostScoreToday), Text(Label.HostScoreRule));
        AddRow(Text(Label.HostResultsViewers), Number(today.Viewers));
        AddRow(Text(Label.HostResultsLikes), Number(today.Likes));
        AddRow(Text(Label.GiftTitle), Number(today.GiftCoins));
        AddRow(Text(Label.HostScoreToday), Number(today.Score));
    }

    private async Task ShowRankingAsync()
    {
        var ranking = (await FetchAsync()).Ranking;
        Open(Text(Label.HostWeekRanking), Text(Label.HostScoreRule));
        // Index counts from 0, so the first entry is shown as "1."; the order is the one in which
        // the servers list them.
        foreach (var (i, entry) in ranking.Index())
            AddRow($"{i + 1}. {entry.Name}", Number(entry.Score), entry.IconUrl);
    }

    private async Task ShowMissionsAsync()
    {
        var missions = (await FetchAsync()).Missions;
        ShowMissions(missions);
        FollowMissionsAsync(missions, this.AcquireExclusiveToken()).Forget();
    }

    /// <summary>Viewers and likes come while the page is open.</summary>
    private async Task FollowMissionsAsync(Mission[] shown, CancellationToken cancel)
    {
        while (IsShown)
        {
            await App.Frame.Delay(SecondsBetweenPolls, cancel, Clock.Real);
            // No answer counts as no change: the old list is compared with itself, and the loop
            // goes on.
            var missions = await FetchMissionsAsync() ?? shown;
            // The request doesn't take the token, so another page may have opened while it ran;
            // drawing now would overwrite that page.
            if (cancel.IsCancellationRequested || !IsShown)
                return;
            // Missions are records and compare by value: progress from 3 to 4 redraws the page, an
            // equal answer leaves its rows alone.
            if (!missions.SequenceEqual(shown))
                ShowMissions(missions);
            shown = missions;
        }
    }

    /// <summary>Null if the servers don't answer. The next refresh tries again.</summary>
    private async Task<Mission[]?> FetchMissionsAsync()
    {
        try
        {
            return (await CallStandingAsync()).Missions;
        }
        catch (HttpRequestException)
        {
            return null;
        }
    }

    private void ShowMissions(Mission[] missions)
    {
        Open(Text(Label.CommonMission), Text(Label.HostMissionsRule));
        foreach (var mission in missions)
        {
            // A goal of 1 gets no counter; progress 3 of goal 10 adds "3/10".
            var progress = mission.Goal > 1 ? $"  {mission.Progress}/{mission.Goal}" : "";
            var row = AddRow(
                Localizer.GetFormattedString(mission.Label, mission.Goal) + progress,
                mission.IsClaimed ? Text(Label.HostMissionClaimed) : "+" + Number(mission.Coins)
            );
            if (mission.CanClaim)
                AddButton(row, "ClaimButton", "+" + Number(mission.Coins), () => ClaimAsync(mission.Id));
        }
    }

    private async Task ClaimAsync(int missionId)
    {
        try
        {
            await Host.AwaitWithSpinnerAsync(Host.CallAsUserAsync("v1/mission/claim", new { missionId }, Lifetime));
        }
        finally
        {
            // Only the answer may have been lost.
            await Host.RefreshProfileAsync();
        }
        // Loads the list again instead of changing one row; this also replaces the token of the
        // loop that followed the old page.
        if (IsShown)
            await ShowMissionsAsync();
    }

    private sealed record Standing(Day Today, Mission[] Missions, RankingEntry[] Ranking);

    private sealed record Day(int Viewers, int Likes, long GiftCoins, long Score);

    private sealed record Mission(int Id, string Label, int Progress, int Goal, int Coins, bool IsClaimed, bool CanClaim);

    private sealed record RankingEntry(string Name, string IconUrl, long Score);
}
