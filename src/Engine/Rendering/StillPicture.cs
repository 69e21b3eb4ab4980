using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Without a graphics card, most of a frame's time goes into drawing the same sky, walls and furniture again. So while the camera stands still, this
/// keeps a picture of all that does, with its depth. Each frame begins with a copy of it, and only what moves is drawn.
/// </summary>
internal sealed class StillPicture(ShaderValues globals)
{
    /// <summary>Things that only pause between two steps would have the picture drawn again each time.</summary>
    private const int FramesBeforeStill = 10;

    private readonly HashSet<Thing> _still = [];
    private readonly HashSet<Thing> _drawn = [];

    /// <summary>The solid things of this frame and of the last one, with the number of frames since they changed.</summary>
    private Dictionary<Thing, int> _things = [];
    private Dictionary<Thing, int> _lastThings = [];
    private Sight _sight;

    public RenderTarget Target { get; } = new(1, 1, depthBits: 24) { Multisampled = false };

    /// <summary>Whether anything stands still.</summary>
    public bool IsUseful => _still.Count > 0;

    /// <summary>Whether the target shows all that stands still now, and nothing else.</summary>
    public bool IsCurrent => _still.SetEquals(_drawn);

    /// <summary>Finds out what stands still, and marks it in the list.</summary>
    public void Watch(GpuContext gpu, Camera camera, in CameraView view, List<DrawItem> items)
    {
        var sight = new Sight(gpu, view.ViewProjection, view.Picture, camera.Background, globals.ContentVersion);
        (_lastThings, _things) = (_things, _lastThings);
        _things.Clear();
        _still.Clear();
        if (sight != _sight)
        {
            _lastThings.Clear();
            _drawn.Clear();
        }
        _sight = sight;
        foreach (ref var item in CollectionsMarshal.AsSpan(items))
        {
            if (!CanStandStill(item))
                continue;
            var thing = Thing.Of(item);
            var frames = _lastThings.GetValueOrDefault(thing) + 1;
            _things[thing] = frames;
            if (frames <= FramesBeforeStill)
                continue;
            _still.Add(thing);
            item = item with { IsStill = true };
        }
    }

    public void NoteDrawn()
    {
        _drawn.Clear();
        _drawn.UnionWith(_still);
    }

    private static bool CanStandStill(in DrawItem item)
    {
        var shader = item.Material.Shader.File;
        return item.Queue < DrawList.FirstBlendedQueue
            && (item.Bones, item.BlendWeights) == (null, null)
            && shader.Passes.TrueForAll(static pass => pass.IsPlain)
            && (!shader.ReadsClock || (shader.Sways && !item.Mesh.Sways));
    }

    /// <summary>From where all things are seen, and in which light.</summary>
    private readonly record struct Sight(GpuContext Gpu, Matrix4x4 View, Vector4 Size, Color Background, int Light);

    /// <summary>An item with the versions of all that decides how it looks.</summary>
    private readonly record struct Thing(DrawItem Item, ShaderFile Shader, int Mesh, int Material, int Overrides)
    {
        public static Thing Of(in DrawItem item) =>
            new(
                item,
                item.Material.Shader.File,
                item.Mesh.Version,
                item.Material.ContentVersion,
                item.Overrides == null ? 0 : item.Overrides.ContentVersion
            );
    }
}
