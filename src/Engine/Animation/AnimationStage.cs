using System.Xml.Linq;

namespace Engine;

/// <summary>Runs everything that animates, once a frame, and reads the files of clips, controllers and timelines.</summary>
internal sealed class AnimationStage
{
    private const int BeforeDrawing = -100;
    private readonly AppHost _host;
    private int _turns;
    private int _sprites;

    // Copies, because clip events and animated values may change the scene during the loops.
    private readonly List<Animator> _animators = [];
    private readonly List<ClipPlayer> _players = [];
    private readonly List<TimelinePlayer> _timelines = [];

    public AnimationStage(AppHost host)
    {
        _host = host;
        host.Frame.Join(Stage.Animate, 0, Run);
        host.Frame.Join(Stage.Render, BeforeDrawing, PlaceCameras);
        host.Assets.RegisterXml(nameof(AnimatorController), ReadController);
        host.Assets.RegisterXml(nameof(AnimationClip), (clip, path) => ClipFile.Read(clip, path, FindClip));
        host.Assets.RegisterXml(nameof(Timeline), TimelineFile.Read);
    }

    /// <summary>A number that grows with each call. Virtual cameras use it to find the one that was activated last.</summary>
    public int NextTurn() => ++_turns;

    /// <summary>A number for a sprite key. Poses hold numbers in place of sprites, so no two keys may have the same.</summary>
    public int NextSpriteNumber() => ++_sprites;

    private void Run()
    {
        _host.Scene.Running<Animator>().CopyTo(_animators);
        _host.Scene.Running<ClipPlayer>().CopyTo(_players);
        _host.Scene.Running<TimelinePlayer>().CopyTo(_timelines);
        foreach (var animator in _animators)
            animator.Update(_host.Time.Delta);
        foreach (var player in _players)
            player.Advance(_host.Time.Delta);
        // After the animators, so that a timeline overrides them in what it moves.
        foreach (var timeline in _timelines)
            if (timeline.Running)
                timeline.Advance(_host.Time.Delta);
        foreach (var animator in _animators)
            if (animator.Running)
                animator.EmitEvents();
        foreach (var player in _players)
            if (player.Running)
                player.EmitEvents();
        foreach (var constraint in _host.Scene.Running<PositionConstraint>())
            constraint.Apply();
        foreach (var constraint in _host.Scene.Running<LookAtConstraint>())
            constraint.Apply();
        _animators.Clear();
        _players.Clear();
        _timelines.Clear();
    }

    private void PlaceCameras()
    {
        var brains = _host.Scene.Running<CameraBrain>();
        if (brains.Count == 0)
            return;
        VirtualCamera? best = null;
        foreach (var camera in _host.Scene.Running<VirtualCamera>())
            if (best is null || (camera.Priority, camera.Turn).CompareTo((best.Priority, best.Turn)) > 0)
                best = camera;
        foreach (var brain in brains)
            brain.Follow(best, _host.Time.Delta);
    }

    private AnimationClip? FindClip(string path) => _host.Assets.Around.Find(path, typeof(AnimationClip)) as AnimationClip;

    /// <summary>A state's clip is an asset, a clip in the same file, or only a name under which an <see cref="AnimatorOverride"/> sets one.</summary>
    private AnimatorController ReadController(XElement file, string path)
    {
        var clips = file.Elements(nameof(AnimationClip)).Select(clip => ClipFile.Read(clip, path, FindClip)).ToDictionary(clip => clip.Name);
        foreach (var clip in file.Descendants("State").Attributes("clip").Where(clip => clip.Value.AsSpan().ContainsAny('/', '#')))
            if (FindClip(clip.Value) is { } asset)
                clips[ClipFile.NameOf(clip.Value)] = asset;
            else
                _host.Assets.Report(new TemplateFault(path, clip.Line(), $"There is no clip '{clip.Value}'."));
        return new AnimatorController(AnimatorRules.Read(file), clips) { Name = ClipFile.NameOf(path) };
    }
}
