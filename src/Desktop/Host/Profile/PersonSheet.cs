namespace Tesmira.Desktop;

/// <summary>A sheet that says who somebody is, where others can follow them.</summary>
internal abstract class PersonSheet : RowSheet
{
    protected Task<StreamerUserResponse> FetchAsync(string pumloId) =>
        Host.AwaitWithSpinnerAsync(CallAsync<StreamerUserResponse>("v1/streamer/get", new { pumloId }));

    /// <returns>Their name has room for a button if it is the user's own, and the row with their numbers always has.</returns>
    protected (SceneObject Name, SceneObject Counts) Show(StreamerUserResponse person, bool isBlocked = false)
    {
        var user = person.Streamer;
        Open(Text(Label.HostEntryProfile), user.Description != "" ? user.Description : Text(Label.HostProfileEmpty));
        var nameRow = AddRow(user.Nickname, faceUrl: user.IconUrl);
        var countsRow = AddRow(Counts(user));
        if (!isBlocked)
            AddFollowButton(nameRow, person, changed => SetLabel(countsRow, Counts(changed)));
        return (nameRow, countsRow);
    }

    /// <summary>Users cannot follow themselves, so their own row gets no button.</summary>
    /// <param name="changed">Called with the person and their new number of followers.</param>
    protected void AddFollowButton(SceneObject row, StreamerUserResponse person, Action<StreamerUser>? changed = null)
    {
        if (Host.IsUser(person.Streamer.PumloId))
            return;
        AddButton(row, "FollowButton", ButtonText(), ChangeAsync);

        string ButtonText() => Text(person.IsFollowing ? Label.ProfileFollowing : Label.ProfileFollow);

        async Task ChangeAsync()
        {
            var path = person.IsFollowing ? "v1/streamer/unfollow" : "v1/streamer/follow";
            person = await Host.AwaitWithSpinnerAsync(CallAsync<StreamerUserResponse>(path, new { targetPumloId = person.Streamer.PumloId }));
            // The sheet may show somebody else by now.
            if (row == null)
                return;
            changed?.Invoke(person.Streamer);
            SetLabel(row.Find("FollowButton")!, ButtonText());
        }
    }

    private static string Counts(StreamerUser user) =>
        $"{Text(Label.SettingsFollowers)}: {Number(user.FollowerCount)}\n{Text(Label.SettingsLikes)}: {Number(user.Likes)}";
}
