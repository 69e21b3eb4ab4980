public class SkinnedRendererTests
{
    /// <summary>A strip of three squares side by side; each follows a bone of its own, the last also a blend shape.</summary>
    [Fact]
    public void Vertices_follow_their_bones_and_blend_shapes()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 120, WindowHeight = 120 });
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Owner.Position = new Vector3(0, 0, -5);
        camera.Clear = CameraClear.Color;
        camera.OrthographicSize = 3;
        var root = new SceneObject("Root");
        var left = new SceneObject("LeftBone", root);
        var right = new SceneObject("RightBone", root);
        var strip = new SceneObject("Strip").Add<SkinnedRenderer>();
        strip.Mesh = Strip();
        strip.RootBone = root;
        strip.Bones = [left, null, right, root];
        strip.SharedMaterials = [new Material(Shader.Find("Engine/Unlit")!)];
        AddPicture();

        // The middle square has lost its bone and goes with the root.
        root.LocalPosition = new Vector3(0, 1, 0);
        left.LocalPosition = new Vector3(0, -1, 0);
        strip.SetBlendShape("Up", 50);
        strip.SetBlendShape("Unknown", 50);
        app.Frames(1);
        app.Picture();
        app.Frames(1);

        Assert.Equal([-1, 1, 2], HeightsIn(app.Picture()));
        Assert.Equal((50, 0), (strip.GetBlendShape("Up"), strip.GetBlendShape("Unknown")));
        Assert.Equal(new Vector3(-1.4f, -1.4f, 0), strip.Bounds.Min, (a, b) => Vector3.Distance(a, b) < 0.001f);
    }

    /// <summary>Drawing a textured object leaves GPU settings behind that must not affect the blend shapes of the next one.</summary>
    private static void AddPicture()
    {
        var quad = new SceneObject("Picture") { Position = new Vector3(2.5f, 2.5f, -1) }.Add<MeshRenderer>();
        var texture = new ImageTexture(4, 4);
        texture.Apply();
        var material = new Material(Shader.Find("Engine/Unlit")!);
        material.Set("_MainTex", texture);
        quad.Mesh = Mesh.Primitive(MeshShape.Quad);
        quad.SharedMaterials = [material];
    }

    /// <summary>The height in metres at which each of the three columns shows white.</summary>
    private static int[] HeightsIn(ImageTexture picture) =>
        [.. new[] { -1, 0, 1 }.Select(x => Enumerable.Range(-2, 5).Single(y => picture.At(60 + x * 20, 60 + y * 20) == "FFFFFFFF"))];

    private static Mesh Strip()
    {
        // The rest position of the first bone is a metre above those of the others.
        var mesh = new Mesh { BindPoses = [Matrix4x4.CreateTranslation(0, -1, 0), Matrix4x4.Identity, Matrix4x4.Identity, Matrix4x4.Identity] };
        foreach (var square in (int[])[0, 1, 2])
        {
            Vector3[] corners = [new(-0.4f, -0.4f, 0), new(-0.4f, 0.4f, 0), new(0.4f, 0.4f, 0), new(0.4f, -0.4f, 0)];
            mesh.Positions = [.. mesh.Positions, .. corners.Select(corner => corner + new Vector3(square - 1, 0, 0))];
            mesh.Weights = [.. mesh.Weights, .. Enumerable.Repeat(new BoneWeight(square, 0, 0, 0, Vector4.UnitX), 4)];
        }
        mesh.Parts.Add([.. Enumerable.Range(0, 3).SelectMany(square => new[] { 0, 1, 2, 0, 2, 3 }.Select(corner => square * 4 + corner))]);
        mesh.BlendShapes.Add(new("Still", new Vector3[12], []));
        mesh.BlendShapes.Add(new("Up", [.. Enumerable.Range(0, 12).Select(point => new Vector3(0, point >= 8 ? 2 : 0, 0))], []));
        mesh.Apply();
        return mesh;
    }
}
