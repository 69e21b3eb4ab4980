using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A photo's size, the camera's angles to the side and upwards in degrees, and how much of the photo the thing fills.</summary>
/// <param name="Turn">Without one, long things are seen more from the side than others.</param>
internal sealed record Shot(int Width = 256, int Height = 256, float? Turn = null, float Rise = 20, float Fill = .9f);

/// <summary>Photographs models so that they fill the photo. The engine starts with the first photograph and serves all that follow.</summary>
internal sealed class ThingStudio(ProjectFolder project) : IDisposable
{
    /// <summary>Things shorter than this many metres are shown at the height of the chest.</summary>
    private const float HandHeld = .8f;

    private Studio? _studio;

    /// <summary>The triangle count of the model that was photographed last.</summary>
    public int Triangles { get; private set; }

    /// <param name="withAvatar">Whether an avatar stands beside it, or on its locator "Stand", to judge size and style by.</param>
    public SKBitmap Photograph(string model, Shot shot, bool withAvatar = false)
    {
        var studio = _studio ??= new Studio(project, shot.Width, shot.Height);
        studio.Resize(shot.Width, shot.Height);
        var thing = new SceneObject("Thing") { Active = false };
        studio.Instantiate(model, thing).Get<ClipPlayer>()?.DestroyNow(); // at rest, not caught in the middle of a stroke
        thing.Active = true;
        var meshes = MeshesOf(thing).ToList();
        Triangles = meshes.Sum(shown => shown.Mesh.Parts.Sum(indices => indices.Length / 3));
        // Water reaches to the horizon; what stands in it is the subject.
        var framed = meshes.Where(shown => !shown.Owner.Name.EndsWith("Water")).ToList() is { Count: > 0 } dry ? dry : meshes;
        var points = framed.SelectMany(shown => shown.Mesh.Positions.Select(point => Vector3.Transform(point, shown.Owner.LocalToWorld))).ToList();

        var bounds = Bounds.Of(points);
        var turn = shot.Turn ?? (bounds.Size.Z > 1.6f * bounds.Size.X ? 62 : 28);

        using var avatar = withAvatar ? Dress(studio) : null;
        if (avatar != null)
        {
            var feet = thing.Find("Stand")?.Position ?? Beside(bounds, turn);
            avatar.StandAt(feet, -turn - 15);
            studio.Simulate(.5f);
            var side = feet + Studio.Direction(turn - 90, 0) * .25f;
            points.AddRange([side + new Vector3(0, 1.62f, 0), side + new Vector3(0, bounds.Longest < HandHeld ? 1 : 0, 0)]);
        }
        var (target, distance) = Frame(points, shot, Studio.Direction(turn, shot.Rise));
        var photo = studio.Photograph(target, distance * Studio.LensHeight, turn, shot.Rise, Color.Clear);
        thing.DestroyNow();
        return photo;
    }

    public void Dispose()
    {
        _studio?.Dispose();
        _studio = null;
    }

    /// <summary>The position to the left of the thing, as the camera sees it.</summary>
    private static Vector3 Beside(Bounds bounds, float turn)
    {
        var left = Studio.Direction(turn - 90, 0);
        var feet = bounds.Center + left * (Vector3.Dot(bounds.Size / 2, Vector3.Abs(left)) + .25f);
        return feet with { Y = bounds.Longest < HandHeld ? bounds.Low.Y - 1.1f : 0 };
    }

    private Mannequin Dress(Studio studio)
    {
        var look = CsvRows.Read(Path.Combine(project.Root, FirstLooks.Table))[0];
        var avatar = studio.Dress(look["body"], look["skin"], look["items"]);
        avatar.Smile(.6f);
        return avatar;
    }

    private static IEnumerable<(SceneObject Owner, Engine.Mesh Mesh)> MeshesOf(SceneObject thing) =>
        thing
            .GetAllBelow<MeshRenderer>()
            .Select(renderer => (renderer.Owner, renderer.Mesh!))
            .Concat(thing.GetAllBelow<SkinnedRenderer>().Select(renderer => (renderer.Owner, renderer.Mesh!)));

    /// <summary>The nearest camera that sees all points: each side of its view touches one of them.</summary>
    private static (Vector3 Target, float Distance) Frame(List<Vector3> points, Shot shot, Vector3 back)
    {
        var side = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, back));
        var up = Vector3.Cross(back, side);
        var slope = Studio.LensHeight / 2 * shot.Fill;
        var across = Fit(side, slope * shot.Width / shot.Height);
        var upwards = Fit(up, slope);
        var depth = points.Average(point => Vector3.Dot(point, back));
        return (side * across.Middle + up * upwards.Middle + back * depth, MathF.Max(across.Depth, upwards.Depth) - depth);

        (float Middle, float Depth) Fit(Vector3 axis, float opening)
        {
            var high = points.Max(point => Vector3.Dot(point, axis) + opening * Vector3.Dot(point, back));
            var low = points.Min(point => Vector3.Dot(point, axis) - opening * Vector3.Dot(point, back));
            return ((high + low) / 2, (high - low) / 2 / opening);
        }
    }
}
