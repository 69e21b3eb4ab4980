using System.Globalization;
using System.Xml.Linq;
using Tesmira.Fishing;

namespace Tesmira.Workshop;

/// <summary>
/// Plays cut scenes, with sliders that stop the last one at any moment and move the camera that shows it. Gives the lines that would keep this camera.
/// </summary>
internal sealed class CutSceneTuning
{
    /// <summary>A camera that is moved so near to one of its keys changes that key. Two so near to each other would make it jerk.</summary>
    private const double SecondsToKey = 0.25;

    private static readonly string Project = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../.."));

    private readonly Bench _bench;
    private readonly CutSceneController _controller;
    private readonly ReactiveProperty<float> _moment;
    private readonly ReactiveProperty<float>[] _sliders;
    private TimelinePlayer _player;
    private int _plays;

    /// <summary>Where the moment slider follows the playing scene. Another value comes from the user.</summary>
    private float _playedPart;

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
        _moment = bench.Number("Moment", 0, 0, 1);
        _sliders =
        [
            bench.Number("Camera to the right", 0, -2, 2),
            bench.Number("Camera up", 0, -2, 2),
            bench.Number("Camera ahead", 0, -3, 3),
            bench.Number("Camera looks down", 0, -45, 45),
            bench.Number("Camera turns", 0, -90, 90),
        ];
        ResetCamera();
        bench.Source = FileOf(player);
        bench.LineToPaste = MakeLines;
        bench.Lifetime.Register(static () => App.Time.Scale = 1);
        _moment.Skip(1).Where(part => part != _playedPart).Subscribe(StopAt);
        foreach (var slider in _sliders)
            slider.Skip(1).Where(static value => value != 0).Subscribe(_ => Stop());
        App.Frame.Each(Stage.PreLate).TakeUntil(bench.Lifetime).Subscribe(_ => PutCameraBack());
        App.Frame.Each(Stage.Late).TakeUntil(bench.Lifetime).Subscribe(_ => Follow());
    }

    private Vector3 Shift => new(_sliders[0].Value, _sliders[1].Value, _sliders[2].Value);

    /// <summary>The sliders go by what the camera sees, not by the scene's axes.</summary>
    private Vector3 ShiftedPosition => _position + Vector3.Transform(Shift, Rotations.FromAngles(_angles));

    private Vector3 Turn => new(_sliders[3].Value, _sliders[4].Value, 0);

    /// <summary>Plays the scene as it was last saved, from its beginning to its end.</summary>
    public async Task PlayAsync(TimelinePlayer player)
    {
        var play = ++_plays;
        _player.Owner.Active = false;
        _player = player;
        _bench.Source = FileOf(player);
        ResetCamera();
        App.Time.Scale = 1;
        await LoadAgainAsync(player);
        player.Owner.Active = true;
        player.Play();
        // Some loop until somebody taps.
        await App.Frame.Until(() => !player.IsPlaying, (float)player.Timeline!.Length, _bench.Lifetime);
        if (play == _plays)
            player.Owner.Active = false;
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

    private static string FileOf(TimelinePlayer player)
    {
        var name = $"{player.Timeline!.Name}.timeline.xml";
        var file = Directory.EnumerateFiles(Path.Combine(Project, "content"), name, SearchOption.AllDirectories).First();
        return Path.GetRelativePath(Project, file);
    }

    private void StopAt(float part)
    {
        ResetCamera();
        Stop();
        // At its very end it would give the camera back.
        _player.Time = Math.Min(part, 0.999) * _player.Timeline!.Length;
    }

    private void Stop()
    {
        _player.Owner.Active = true;
        _player.Play();
        App.Time.Scale = 0;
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
        if (App.Time.Scale > 0)
        {
            _playedPart = (float)(_player.Time / _player.Timeline!.Length);
            _moment.Value = _playedPart;
            return;
        }
        _camera = App.Scene.Get<CameraBrain>()?.Showing?.Owner;
        if (_camera == null)
            return;
        _position = _camera.LocalPosition;
        _angles = _camera.LocalAngles;
        _camera.LocalPosition = ShiftedPosition;
        _camera.LocalAngles = _angles + Turn;
    }

    /// <summary>The moment, as markers have it; once the camera has been moved, the element that places it.</summary>
    private (string File, string Line) MakeLines()
    {
        var file = _bench.Source!;
        if (_camera == null || (Shift == Vector3.Zero && Turn == Vector3.Zero))
            return (file, $"at=\"{Write((float)_player.Time)}\"");
        var angles = new Vector3(Rotations.Difference(0, _angles.X), Rotations.Difference(0, _angles.Y), Rotations.Difference(0, _angles.Z)) + Turn;
        var tracks = XElement.Load(Path.Combine(Project, file)).Elements("ClipTrack");
        if (tracks.FirstOrDefault(track => track.Attribute("object")?.Value == _camera.Name) is not { } track)
            return (FileWith(_camera), $"<Object name=\"{_camera.Name}\" at=\"{Write(ShiftedPosition, ' ')}\" angles=\"{Write(angles, ' ')}\">");
        if (Shift != Vector3.Zero)
            SetKey(track, "Position", ShiftedPosition);
        if (Turn != Vector3.Zero)
            SetKey(track, "Angles", angles);
        return (file, track.ToString());
    }

    /// <summary>The template with this camera, which stands beside the timeline.</summary>
    private string FileWith(SceneObject camera)
    {
        var folder = Path.GetDirectoryName(Path.Combine(Project, _bench.Source!))!;
        var files = Directory.EnumerateFiles(folder, "*.prefab.xml");
        return Path.GetRelativePath(Project, files.First(file => File.ReadAllText(file).Contains($"name=\"{camera.Name}\"")));
    }

    private void SetKey(XElement track, string member, Vector3 value)
    {
        if (track.Descendants("Track").FirstOrDefault(keyed => keyed.Attribute("member")?.Value == member)?.Attribute("keys") is not { } keys)
            return;
        var all = keys.Value.Split(' ').ToDictionary(static key => double.Parse(key.Split(':')[0], CultureInfo.InvariantCulture));
        var nearest = all.Keys.MinBy(time => Math.Abs(time - _player.Time));
        var changed = Math.Abs(nearest - _player.Time) < SecondsToKey ? nearest : Math.Round(_player.Time, 2);
        all[changed] = $"{Write((float)changed)}:{Write(value, ',')}";
        keys.Value = string.Join(' ', all.OrderBy(static key => key.Key).Select(static key => key.Value));
    }

    private static string Write(Vector3 value, char separator) => string.Join(separator, Write(value.X), Write(value.Y), Write(value.Z));

    /// <summary>Writes a number as files do, whatever the user's language, and never "-0".</summary>
    private static string Write(float number) => (MathF.Round(number, 2) + 0f).ToString(CultureInfo.InvariantCulture);
}
