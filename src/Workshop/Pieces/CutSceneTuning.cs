using Tesmira.Fishing;

namespace Tesmira.Workshop;

/// <summary>
/// Sliders that stop the last cut scene at any moment, and move its camera if it has one.
/// </summary>
internal sealed class CutSceneTuning
{
    private const float LongestScene = 9;

    private readonly Bench _bench;
    private readonly CutSceneController _controller;
    private readonly NumberKnob _seconds;
    private readonly ReactiveProperty<float>[] _sliders;
    private readonly Knob[] _cameraKnobs;
    private TimelinePlayer _player;
    private Task _playing = Task.CompletedTask;
    private int _plays;

    /// <summary>Where the user has just stopped the scene. Set after its timeline has moved on, as it still does in this frame.</summary>
    private double? _stopAt;

    /// <summary>The camera that the sliders move, and its place in the scene without them.</summary>
    private SceneObject? _camera;
    private Vector3 _position;
    private Vector3 _angles;

    /// <param name="player">The scene that the sliders show before another is played.</param>
    public CutSceneTuning(Bench bench, CutSceneController controller, TimelinePlayer player)
    {
        _bench = bench;
        _controller = controller;
        _player = player;
        bench.Number("Seconds", 0, 0, LongestScene);
        _sliders =
        [
            bench.Number("Camera to the right", 0, -2, 2),
            bench.Number("Camera up", 0, -2, 2),
            bench.Number("Camera ahead", 0, -3, 3),
            bench.Number("Camera looks down", 0, -45, 45),
            bench.Number("Camera turns", 0, -90, 90),
        ];
        _seconds = (NumberKnob)bench.Knobs[0];
        _cameraKnobs = [.. bench.Knobs.Skip(1)];
        bench.Source = CameraLines.FileOf(player.Timeline!.Name);
        EnableKnobs(true);
        bench.LineToPaste = MakeLines;
        bench.Lifetime.Register(static () => App.Time.Scale = 1);
        _seconds
            .Touched.Where(seconds => App.Time.Scale > 0 || seconds != (float)_player.Time)
            .Subscribe(seconds =>
            {
                ResetCamera();
                StopAt(seconds);
            });
        foreach (var slider in _sliders)
            slider.Skip(1).Where(static value => value != 0).Subscribe(_ => StopAt(_stopAt ?? _player.Time));
        App.Frame.Each(Stage.PreLate).TakeUntil(bench.Lifetime).Subscribe(_ => PutCameraBack());
        App.Frame.Each(Stage.Late).TakeUntil(bench.Lifetime).Subscribe(_ => Follow());
    }

    private Vector3 Shift => new(_sliders[0].Value, _sliders[1].Value, _sliders[2].Value);

    /// <summary>The sliders go by what the camera sees, not by the scene's axes.</summary>
    private Vector3 ShiftedPosition => _position + Vector3.Transform(Shift, Rotations.FromAngles(_angles));

    private Vector3 Turn => new(_sliders[3].Value, _sliders[4].Value, 0);

    /// <summary>Plays the scene as it was last saved, from its beginning to its end.</summary>
    /// <param name="play">The game's own way to play it, which also gives it what it shows.</param>
    public async Task PlayAsync(TimelinePlayer player, Func<Task> play)
    {
        var turn = ++_plays;
        _bench.Source = CameraLines.FileOf(player.Timeline!.Name);
        EnableKnobs(false);
        App.Time.Scale = 1;
        await EndAsync();
        if (turn != _plays)
            return;
        ResetCamera();
        _player = player;
        await LoadAgainAsync(player);
        if (turn != _plays)
            return;
        _playing = play();
        await App.Frame.Until(() => player.IsPlaying || _playing.IsCompleted, _bench.Lifetime);
        if (turn != _plays)
            return;
        EnableKnobs(true);
        // Some loop until somebody taps.
        await App.Frame.Until(() => !player.IsPlaying, (float)player.Timeline!.Length, _bench.Lifetime);
        if (turn != _plays)
            return;
        EnableKnobs(false);
        await EndAsync();
        if (turn == _plays)
            EnableKnobs(true);
        await _playing;
    }

    /// <summary>Skips to the scene's end, where all that it has shown is gone. The game then clears up after it.</summary>
    private async Task EndAsync()
    {
        await App.Frame.Until(SkipToEnd, _bench.Lifetime);
        _player.Owner.Active = false;
    }

    /// <summary>Returns whether the scene is over. One that is still being prepared begins first.</summary>
    private bool SkipToEnd()
    {
        if (_player.IsPlaying)
            _player.Time = _player.Timeline!.Length;
        return _playing.IsCompleted;
    }

    /// <summary>While one scene makes way for another, there is none to stop.</summary>
    private void EnableKnobs(bool areEnabled)
    {
        _seconds.IsEnabled.Value = areEnabled;
        EnableCameraKnobs(areEnabled && CameraLines.HasCamera(_bench.Source!));
    }

    private void EnableCameraKnobs(bool areEnabled)
    {
        foreach (var knob in _cameraKnobs)
            knob.IsEnabled.Value = areEnabled;
    }

    private async Task LoadAgainAsync(TimelinePlayer player)
    {
        var name = _bench.Source!["content/bundled/".Length..^".xml".Length];
        var saved = await App.Bundles.LoadAsync<Timeline>(MyResources.Root + name, _bench.Lifetime);
        if (saved == player.Timeline)
            return;
        player.Timeline = saved;
        _controller.AttachTimeLines();
    }

    private void StopAt(double seconds)
    {
        _plays++;
        _stopAt = seconds;
        App.Time.Scale = 0;
    }

    private void Show(double seconds)
    {
        _player.Owner.Active = true;
        _player.Play();
        // Rounded as it is shown and copied. At its very end it would give the camera back.
        _player.Time = Math.Min(Math.Round(seconds, 2), _player.Timeline!.Length - 0.01);
    }

    private void ResetCamera()
    {
        PutCameraBack();
        _camera = null;
        foreach (var slider in _sliders)
            slider.Value = 0;
    }

    /// <summary>Called before the timeline moves the camera, if it does.</summary>
    private void PutCameraBack()
    {
        if (_camera == null)
            return;
        _camera.LocalPosition = _position;
        _camera.LocalAngles = _angles;
    }

    private void Follow()
    {
        if (_stopAt is { } seconds)
            Show(seconds);
        _stopAt = null;
        _seconds.Value.Value = (float)_player.Time;
        if (App.Time.Scale > 0)
            return;
        // Some scenes end with the game's own camera, which is not theirs to move.
        var camera = App.Scene.Get<CameraBrain>()?.Showing?.Owner;
        _camera = camera?.GetAbove<TimelinePlayer>() == _player ? camera : null;
        EnableCameraKnobs(_camera != null);
        if (_camera == null)
            return;
        _position = _camera.LocalPosition;
        _angles = _camera.LocalAngles;
        _camera.LocalPosition = ShiftedPosition;
        _camera.LocalAngles = _angles + Turn;
    }

    /// <summary>The time, as markers have it; once the camera has been moved, the lines that place it.</summary>
    private (string File, string Line) MakeLines()
    {
        var file = _bench.Source!;
        if (_camera == null || (Shift == Vector3.Zero && Turn == Vector3.Zero))
            return (file, $"at=\"{CameraLines.Write(_player.Time)}\"");
        var angles = new Vector3(Rotations.Difference(0, _angles.X), Rotations.Difference(0, _angles.Y), Rotations.Difference(0, _angles.Z)) + Turn;
        return CameraLines.Make(
            file,
            _camera.Name,
            _player.Time,
            Shift == Vector3.Zero ? null : ShiftedPosition,
            Turn == Vector3.Zero ? null : angles
        );
    }
}
