namespace Tesmira.Core;

/// <summary>The sound of a movie, which the host records and adds to the video.</summary>
public interface IMovieAudioMixer
{
    void StartRecord();
    void StopRecord();
    void AbortRecord();

    /// <summary>Tells the host that the movie without sound is written. The file belongs to the host from now on.</summary>
    void NotifyMoviePath(string moviePath);

    /// <summary>Emits when the user has closed the host's preview of the movie.</summary>
    Observable<Unit> OnMovieProcessingCompleted();
}

public sealed class NativeMovieAudioMixer(INativeInterfaceOutput output, NativeEventInputBroadcaster input) : IMovieAudioMixer
{
    public void StartRecord() => output.SendEvent(NativeEventOutput.MakeAudioRecorderRequestStartEvent());

    public void StopRecord() => output.SendEvent(NativeEventOutput.MakeAudioRecorderRequestStopEvent());

    public void AbortRecord() => output.SendEvent(NativeEventOutput.MakeShortsCameraRequestAbortEvent());

    public void NotifyMoviePath(string moviePath) => output.SendEvent(NativeEventOutput.MakeShortsCameraNotifyCompletedEvent(moviePath));

    public Observable<Unit> OnMovieProcessingCompleted() =>
        input
            .NativeEventInputShortsCamera.Where(static message => message.EventAction == NativeEventInput.Action.NotifyClosedPreview)
            .AsUnitObservable();
}
