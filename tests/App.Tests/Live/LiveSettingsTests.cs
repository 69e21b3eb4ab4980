/*
 * Checks that live settings survive a round trip through Preference, and which values are changed
 * on the way. Most tests save or load one settings object against _store and compare the result.
 * The last one edits a running live and compares its state with the edit.
 */
using Engine;
using Kind = Tesmira.Features.LiveSettingsStreamingLocationKind;

namespace Tesmira.Features;

public class LiveSettingsTests
{
    private readonly Preference _store = new();

    [Fact]
    public void Saving_keeps_99_guests_for_the_request_and_stores_3_and_no_password()
    {
        using var app = TestApp.Start();
        var collab = new LiveSettingsCollab
        {
            IsEnabled = true,
            CurrentMaxParticipant = 99,
            CollabPassword = "pear",
        };
        // Saving leaves the 99 in the object, where the request still needs it. Only the Load
        // below replaces it with the stored 3 and drops the password.
        collab.Save(_store);
        Assert.Equal(99, collab.GuestsLimit);
        collab.Load(_store);
        Assert.Equal((3, null), (collab.GuestsLimit, collab.CollabPassword));
    }

    [Fact]
    public void Each_linked_account_has_its_own_switch()
    {
        using var app = TestApp.Start();
        new LiveSettingsTweet { TwitterScreenName = "ann", IsAutoTweet = false }.Save(_store);
        Assert.Equal(
            [false, true, false],
            ((string[])["ann", "ben", " "]).Select(name =>
            {
                var tweet = new LiveSettingsTweet { TwitterScreenName = name };
                tweet.Load(_store);
                return tweet.IsAutoTweet;
            })
        );
    }

    [Fact]
    public void The_streaming_location_of_older_versions_moves_to_its_new_key()
    {
        using var app = TestApp.Start();
        _store.SetBool("streaming_location", false);
        var location = new LiveSettingsStreamingLocation();
        location.Load(_store);
        location.Save(_store);
        // The default of -1 tells a missing new key from a stored 0.
        Assert.Equal((false, 0), (_store.HasKey("streaming_location"), _store.GetInt("streaming_location_kind", -1)));
    }

    /// <summary>
    /// Without a room the result is Booth, even if a lobby exists; with a room but no lobby it
    /// falls back to Room.
    /// </summary>
    [Theory]
    [InlineData(false, true, Kind.Booth)]
    [InlineData(true, false, Kind.Room)]
    [InlineData(true, true, Kind.WorldLobby)]
    public void The_lobby_needs_a_room_and_its_world(bool hasRoom, bool hasLobby, Kind expected)
    {
        var location = new LiveSettingsStreamingLocation { Location = Kind.WorldLobby };
        location.Init(hasRoom ? new() : null, hasLobby ? new() : null);
        Assert.Equal(expected, location.GetCorrectLocation());
    }

    [Fact]
    public void An_edited_live_matches_the_servers_version()
    {
        using var live = new TestLive();
        live.Start("Hello");
        // The collab is switched on with one guest and then off, so the second pass shows that the
        // old guest count is cleared.
        foreach (var guests in new[] { 1, 0 })
        {
            var edit = new MediaEditPost(live.State.MediaId.Value, $"For {guests}") { IsCollab = guests > 0, GuestsLimit = guests };
            live.App.Finish(live.Get<LiveEdits>().SaveAsync(edit));
            Assert.Equal(
                (edit.Title, guests > 0, guests),
                (live.State.Title.Value, live.State.CollabAvailable.Value, live.State.CollabSettingNum.Value)
            );
        }
    }
}
