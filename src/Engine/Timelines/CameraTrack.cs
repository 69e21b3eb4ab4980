/*
 * Turns the time into a DirectedShot for a CameraBrain: the camera to show, the one to blend from
 * and how far the blend has come. OutputOn looks the cameras up once per output, in an array that
 * shares its indices with the shots. Show then replaces the brain's shot at each call, or lets go
 * of it through Release when no shot covers the time.
 */
namespace Engine;

/// <summary>Tells a camera brain which virtual camera to show. Each shot lasts until the next, unless it has a length.</summary>
internal sealed class CameraTrack(TrackHeader header, CameraShot[] shots) : TimelineTrack(header)
{
    /// <summary>
    /// A blend counts towards the end even if its shot is shorter: one of 2 s that starts at 4 s
    /// keeps the track going until at least 6 s.
    /// </summary>
    internal override double End => shots.Select(shot => Math.Max(shot.Range.Last, shot.Range.Start + shot.Blend)).DefaultIfEmpty().Max();

    internal override SceneObject? DefaultTarget(SceneObject player) =>
        Header.Object is null ? App.Scene.Get<CameraBrain>()?.Owner : base.DefaultTarget(player);

    internal override TrackOutput? OutputOn(SceneObject target, SceneObject player) =>
        Need<CameraBrain>(target) is { } brain ? new Output(shots, Array.ConvertAll(shots, shot => shot.CameraFor(player)), brain) : null;

    private sealed class Output(CameraShot[] shots, VirtualCamera?[] cameras, CameraBrain brain) : TrackOutput
    {
        public override void Show(double time)
        {
            // Searched from the back, so that of overlapping shots the later one wins. This relies
            // on TimelineFile having ordered them by start.
            var index = shots.Length - 1;
            while (index >= 0 && !shots[index].Range.Contains(time))
                index--;
            if (index < 0)
            {
                Release();
                return;
            }
            var shot = shots[index];
            // Only a shot that lasts up to this start is blended from: one that ends at 3 s serves
            // a shot at 3 s, but not one at 4 s.
            var from = index > 0 && shots[index - 1].Range.End >= shot.Range.Start ? cameras[index - 1] : null;
            brain.Shot = new DirectedShot(
                this,
                from,
                cameras[index],
                shot.Blend > 0 ? shot.Ease.At((float)(time - shot.Range.Start) / shot.Blend) : 1
            );
        }

        public override void Release()
        {
            // Another director may have taken over the brain since, and its shot must stay.
            if (brain.Shot?.Director == this)
                brain.Shot = null;
        }
    }
}

/// <param name="Blend">Seconds of the blend from the shot before; 0 cuts.</param>
internal sealed record CameraShot(string Camera, TimeRange Range, float Blend, Ease Ease, SourceLocation Source)
{
    /// <summary>The camera of this name below the player, else anywhere in the scene.</summary>
    public VirtualCamera? CameraFor(SceneObject player)
    {
        var camera =
            player.Find(Camera)?.Get<VirtualCamera>()
            ?? App.Scene.GetAll<VirtualCamera>(inactiveToo: true).FirstOrDefault(other => other.Owner.Name == Camera);
        if (camera is null)
            Source.WarnOnce($"There is no virtual camera '{Camera}'.", player);
        return camera;
    }
}
