/*
 * Renders a camera's view in a fixed order: collect what is visible, draw the world, finish the
 * smoothing, run the camera's commands and, when called through Draw, lay the flat canvases on
 * top. Collect fills one draw list, which DrawWorld then takes in solid and blended steps. The
 * world goes straight into the target or into a separate one of the edge smoother, whose Finish
 * must run before the commands. List, depth texture and still picture are fields used again by
 * each call, so calls must follow one another and not overlap.
 */
namespace Engine;

/// <summary>Draws what one camera sees, runs the commands attached to it, and lays its canvases on top.</summary>
internal sealed class CameraDrawer(AppHost host, Graphics graphics)
{
    private static readonly NameHash DepthName = "_CameraDepthTexture";

    private readonly DrawList _list = new(graphics.Globals);
    private readonly WorldCanvases _worldCanvases = new(graphics);
    private readonly DepthTexture _depth = new();
    private readonly EdgeSmoother _edges = new(graphics);
    private readonly StillPicture _still = new(graphics.Globals);

    /// <param name="forceClear">Whether what is in the target comes from another frame and must not be seen.</param>
    public void Draw(GpuContext gpu, Camera camera, RenderTarget target, List<CanvasLayer> canvases, bool forceClear)
    {
        DrawScene(gpu, camera, target, canvases, forceClear, isPhoto: true);
        foreach (var layer in canvases)
            if (layer.IsOver(camera))
                graphics.Blitter.Lay(layer, target);
    }

    /// <summary>Draws the world and runs the camera's commands, without the canvases that lie flat over the picture.</summary>
    /// <param name="isPhoto">Whether the picture may be looked at for long, and not only until the next frame.</param>
    public void DrawScene(GpuContext gpu, Camera camera, RenderTarget target, List<CanvasLayer> canvases, bool forceClear, bool isPhoto)
    {
        // Smoothing draws the world into another target, without the picture that a camera may
        // want to keep, so it needs forceClear.
        var smooth = forceClear && (isPhoto ? EdgeSmoother.SuitsPhoto(gpu, target) : EdgeSmoother.SuitsScreen(gpu, target));
        var ground = smooth ? _edges.PrepareWorldTarget(target, isPhoto ? 1 : camera.Detail) : target;
        // Measured from the ground, whose size may differ from the target's; the framed share
        // still comes from the target.
        var view = CameraView.Of(camera, new Vector2(ground.Width, ground.Height), target.FramedShare);
        Collect(camera, view, canvases);
        // A camera that wants a depth texture takes the long way even with an empty list, because
        // the depth is copied in DrawWorld. ClearOnly fills the target itself, so there is nothing
        // to finish after it.
        if (_list.IsEmpty && !camera.DepthTexture)
            ClearOnly(gpu, camera, target, forceClear);
        else
        {
            DrawWorld(gpu, camera, view, ground, forceClear, isPhoto, smooth && !isPhoto ? _still : null);
            if (smooth)
                _edges.Finish(gpu, target);
        }

        foreach (var commands in camera.Commands)
            commands.Run(graphics, target);
    }

    /// <summary>For a screen without any camera.</summary>
    public void Empty(GpuContext gpu, RenderTarget target)
    {
        target.Fill(gpu, Color.Black);
        target.InvalidateDepth();
    }

    private void DrawWorld(GpuContext gpu, Camera camera, in CameraView view, RenderTarget target, bool forceClear, bool isPhoto, StillPicture? still)
    {
        still?.Watch(gpu, camera, view, _list.Items);
        _list.Begin(gpu, view, isPhoto);
        // A still picture comes only with smoothing, which implies forceClear, so this branch may
        // overwrite the whole target.
        if (still is { IsUseful: true })
            BeginWithStill(gpu, camera, target, still);
        else
        {
            // Without forceClear, a camera that clears only depth, or nothing, draws over the
            // colours already there, so binding must keep them.
            target.BindForScene(gpu, keep: !forceClear && camera.Clear is CameraClear.Depth or CameraClear.Nothing);
            Clear(gpu, camera, forceClear);
        }
        _list.DrawSolid(gpu);
        // Between the two steps, so the texture holds the depth of solid things and blended ones
        // can read it.
        if (camera.DepthTexture)
        {
            _depth.CopyFrom(gpu, target);
            graphics.Globals.Set(DepthName, _depth);
        }
        _list.DrawBlended(gpu);
    }

    private void BeginWithStill(GpuContext gpu, Camera camera, RenderTarget target, StillPicture still)
    {
        if (still.IsCurrent)
            _list.SkipStill();
        else
        {
            still.Target.Resize(target.Width, target.Height);
            still.Target.BindForScene(gpu, keep: false);
            Clear(gpu, camera, forceClear: true);
            _list.DrawStill(gpu);
            still.NoteDrawn();
        }
        target.BindForScene(gpu, keep: false);
        // Depth comes along with the colours, so that what is drawn next is hidden behind nearer
        // still things.
        target.CopyWithDepth(still.Target, gpu);
    }

    /// <summary>For a camera that sees nothing but canvases: they need neither samples nor depth.</summary>
    private static void ClearOnly(GpuContext gpu, Camera camera, RenderTarget target, bool forceClear)
    {
        if (forceClear || camera.Clear is CameraClear.Sky or CameraClear.Color)
            target.Fill(gpu, camera.Background);
        if (forceClear || camera.Clear != CameraClear.Nothing)
            target.InvalidateDepth();
    }

    private void Collect(Camera camera, in CameraView view, List<CanvasLayer> canvases)
    {
        foreach (var renderer in host.Scene.Running<Renderer>())
            if (
                renderer.Opacity > 0
                && camera.SeesLayerOf(renderer.Owner)
                && renderer.Bounds is var box
                && view.Sees(box)
                && !camera.IsOwnHead(renderer)
            )
                renderer.Collect(_list, camera, box.Center);
        foreach (var layer in canvases)
            if (layer.IsInWorldOf(camera))
                _worldCanvases.Collect(_list, layer);
        // Without a sky material no sphere is added, and the background colour from clearing shows
        // instead.
        if (camera.Clear == CameraClear.Sky && graphics.Sky != null)
            _list.Add(SkyAround(camera));
    }

    /// <summary>A sphere around the camera that reaches almost to its far plane.</summary>
    private DrawItem SkyAround(Camera camera)
    {
        var position = camera.Owner.Position;
        // Scales first, then moves; the other way round would scale the position too. With Far at
        // 100 the factor is 190, which gives a sphere of diameter 1 a radius of 95.
        var world = Matrix4x4.CreateScale(camera.Far * 1.9f) * Matrix4x4.CreateTranslation(position);
        return new DrawItem(graphics.Shapes.Of(MeshShape.Sphere), world, position + camera.Owner.Forward * camera.Far) { Material = graphics.Sky! };
    }

    private static void Clear(GpuContext gpu, Camera camera, bool forceClear)
    {
        if (forceClear || camera.Clear is CameraClear.Sky or CameraClear.Color)
            gpu.Bindings.Clear(camera.Background, depth: true);
        else if (camera.Clear == CameraClear.Depth)
            gpu.Bindings.Clear(null, depth: true);
    }
}
