/*
 * Follows the view's recording events and keeps a sound track beside the silent movie that the
 * view writes. The start event opens the track, the stop event stores its samples in _sound, and
 * the completion event, which brings the movie's path, joins both into a new album file and
 * previews it. The stop has to come before the completion, or the movie is joined with an empty
 * sound.
 */
namespace Tesmira.Desktop;

/// <summary>Records the sound while the view records the picture, joins the two in the album, and shows the movie.</summary>
internal sealed class MovieDesk : HostHandler
{
    private readonly CancellationTokenSource _quitting = new();
    private SoundTrack? _recording;
    private float[] _sound = [];

    public override void Install()
    {
        On("AudioRecorder", "RequestStart", _ => Record());
        On("AudioRecorder", "RequestStop", _ => _sound = _recording?.Finish() ?? []);
        On("ShortsCamera", "RequestAbort", _ => _recording?.Dispose());
        On("ShortsCamera", "NotifyCompleted", heard => JoinAndShowAsync(heard.Text("videoPath")));
        MovieWriter.Failed.Subscribe(static reason => Host.Notify(Localizer.GetString(Label.HostMovieFailed), reason)).AddTo(this);
        App.Lifecycle.Quitting.Subscribe(_ => _quitting.Cancel()).AddTo(this);
    }

    protected override void OnDestroy() => _recording?.Dispose();

    private void Record()
    {
        _recording?.Dispose();
        var isMuted = Host.Get<HostMicrophone>().IsMuted;
        // Without the user's permission the track gets no microphone; the mute state is passed as
        // a function, so it can be read anew during the recording.
        _recording = new SoundTrack(Host.Settings.MayListen ? Microphone.Open(out _) : null, () => isMuted.CurrentValue);
    }

    private async Task JoinAndShowAsync(string silentMovie)
    {
        // Sound and token are taken before the first await, so that a recording started during the
        // join can't change what this movie gets.
        var sound = _sound;
        var cancel = _quitting.Token;
        _sound = [];
        _recording = null;
        string? file;
        using (cancel.Register(() => File.Delete(silentMovie)))
            file = await Album.TrySaveAsync(
                Album.OfUser.SaveAsync(
                    Album.Dated("Movie"),
                    Path.GetExtension(silentMovie),
                    draft => SoundTrack.JoinAsync(silentMovie, sound, draft, cancel)
                )
            );
        File.Delete(silentMovie);
        if (file is not null)
            await Host.Get<PicturePreview>().ShowMovieAsync(file);
        await App.Frame.Next(Lifetime);
        Host.Tell("ShortsCamera", "NotifyClosedPreview");
    }
}
