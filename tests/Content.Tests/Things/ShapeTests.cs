/*
 * Reads small models and checks their meshes by geometry, not against stored results. Read turns a
 * few shape elements into a draft, without a build, and the tests measure the volume, normals,
 * colours and shadows of its pieces. Lengths are in metres, with Y pointing up.
 */
namespace Tesmira.Content;

public sealed class ShapeTests : IDisposable
{
    private readonly TestProject _project = new();

    /// <summary>A hole, a face turned inside out and a wrong size all show in the volume.</summary>
    [Theory]
    [InlineData("<Box size='.1 .2 .3' round='.002' />", 6)]
    [InlineData("<Box size='.2 .05 .2' round='.002' puff='.9' />", 2.8)]
    [InlineData("<Ball size='.2 .2 .4' />", 8.38)]
    [InlineData("<Cylinder size='.2 .3' top='0' round='0' axis='x' />", 3.14)]
    [InlineData("<Torus size='.4' thick='.1' axis='z' />", 7.4)]
    [InlineData("<Lathe path='M.1 0 V.1 H.2 V0Z' />", 9.42)]
    [InlineData("<Plate path='M0 0 H.2 V.1 H.1 V.2 H0Z' thick='.1' round='0' axis='y' />", 3)]
    [InlineData("<Tube points='0 0 0, 0 .3 0' thick='.2' />", 13.6)]
    [InlineData("<Mirror><Ball at='.3 0 0' size='.2' /></Mirror>", 8.38)]
    [InlineData("<Cut radius='.002'><Box size='.2' round='.002' /><Cylinder size='.1 .4' /></Cut>", 6.43)]
    [InlineData("<Blend radius='.002'><Ball size='.2' /><Ball at='.1 0 0' size='.2' color='red' /></Blend>", 7.07)]
    public void A_mesh_is_closed_and_faces_outwards_and_matches_its_solid(string shape, double litres)
    {
        // Moved away from the origin and turned, so that a hole changes the sum below and the
        // transformation is tested as well.
        var pieces = Read($"<Group at='.5 .3 .1' angles='10 20 30'>{shape}</Group>").Shapes.Pieces;
        // Adds the signed volumes of the tetrahedra between the origin and each triangle; those
        // facing outwards count as positive overall. The first box gives .1 * .2 * .3 = .006 cubic
        // metres, or 6 litres, and may range from 5.76 to 6.18.
        var volume = pieces.SelectMany(Triangles).Sum(t => Vector3.Dot(t[0].Position, Vector3.Cross(t[1].Position, t[2].Position))) / 6;
        Assert.InRange(volume * 1000, litres * .96, litres * 1.03);
        foreach (var piece in pieces)
        {
            Assert.All(piece.Mesh.Vertices, vertex => Assert.InRange(piece.Solid(vertex.Position), -.002f, .002f));
            // Face is as long as twice the triangle's area, so this is an average weighted by
            // area: normals may lean about 25 degrees from their faces.
            Assert.True(Triangles(piece).Sum(t => Vector3.Dot(Face(t), t[0].Normal)) > .9f * Triangles(piece).Sum(t => Face(t).Length()));
        }
    }

    [Fact]
    public void Paint_finds_a_small_spot_in_the_middle_of_a_large_face()
    {
        var box = Read("<Box size='1' color='blue' /><Paint color='red'><Ball at='.07 .5 .13' size='.06' /></Paint>").Shapes.Pieces.Single();
        // UnitX is pure red. A triangle counts in full if its first corner is red, so the area
        // only comes close to that of the disc with a radius of .03.
        var red = Triangles(box).Where(t => t[0].Tint == Vector3.UnitX).Sum(t => Face(t).Length() / 2);
        Assert.InRange(red / (MathF.PI * .03f * .03f), .93f, 1.01f);
    }

    [Fact]
    public void Occlusion_darkens_the_floor_around_an_object_and_buried_triangles_are_removed()
    {
        var model = Read("<Box at='0 -.05 0' size='1 .1 1' /><Ball at='.1 0 .2' size='.06' />");
        new OcclusionBaker(model).Bake();
        // The floor's surface is at height 0 and the ball's centre lies on it. Vertices within .1
        // of that centre must be dark somewhere, and the others almost nowhere.
        var top = model.Shapes.Pieces[0].Mesh.Vertices.ToLookup(vertex => Vector3.Distance(vertex.Position, new(.1f, 0, .2f)) < .1f);
        Assert.InRange(top[true].Max(vertex => vertex.Shadow), .5f, 1);
        Assert.InRange(top[false].Max(vertex => vertex.Shadow), 0, .05f);
        // The ball reached down to -.03 before. Triangles that cross the floor remain, so a little
        // below 0 is allowed.
        Assert.InRange(model.Shapes.Pieces[1].Bounds.Low.Y, -.015f, 0);
    }

    public void Dispose() => _project.Dispose();

    private static IEnumerable<Vertex[]> Triangles(Piece piece) => piece.Mesh.Indices.Select(corner => piece.Mesh.Vertices[corner]).Chunk(3);

    private static Vector3 Face(Vertex[] t) => Vector3.Cross(t[1].Position - t[0].Position, t[2].Position - t[0].Position);

    private ModelDraft Read(string shapes)
    {
        _project.Write("content/bundled/A.model.xml", $"<Model>{shapes}</Model>");
        return new ModelReader(_project.Folder, new Palette(_project.Folder)).Read(new ModelName("content/bundled/A.model.xml"));
    }
}
