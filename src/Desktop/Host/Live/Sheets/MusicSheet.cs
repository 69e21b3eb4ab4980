/*
 * Lists the tracks with a button each; a click only changes the track in LiveMusic, and that
 * change rebuilds the rows with new buttons.
 */
namespace Tesmira.Desktop;

/// <summary>Where the owner of a live chooses its music.</summary>
internal sealed class MusicSheet : RowSheet
{
    private static LiveMusic Music => Host.Get<LiveMusic>();

    public override void Install()
    {
        On("BgmStreamingSettings", "Open", _ => ShowTracks());
        // Without the check for IsShown, a change of track would open the hidden sheet, since
        // ShowTracks calls Open.
        Music.Track.Where(_ => IsShown).Subscribe(_ => ShowTracks()).AddTo(this);
    }

    private void ShowTracks()
    {
        Open(Text(Label.StreamingSettingsListBgm), Text(Label.HostMusicNote));
        for (var track = 1; track <= LiveMusic.Tracks.Length; track++)
            AddTrack(track);
    }

    private void AddTrack(int track)
    {
        // Tracks count from 1, so track 1 is Tracks[0]. At 0 no row matches, and each button
        // offers to play.
        var isPlaying = track == Music.Track.CurrentValue;
        AddButton(
            AddRow(Text(LiveMusic.Tracks[track - 1].Label)),
            isPlaying ? "StopButton" : "PlayButton",
            Text(isPlaying ? Label.HostMusicStop : Label.HostMusicPlay),
            () =>
            {
                Music.Choose(isPlaying ? 0 : track);
                return Task.CompletedTask;
            }
        );
    }
}
