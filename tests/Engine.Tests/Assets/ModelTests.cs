/*
 * Checks how GLB models are read, turned into scene objects, played and written again. The helper
 * File builds a GLB from JSON and arrays of numbers, and Flag uses it for the small model that
 * many expected values come from. Some tests load that model as an asset, others pass bytes
 * straight to Model.Read or ModelFile. A change to Flag therefore moves expected values in several
 * tests.
 */
using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Json.Nodes;

namespace Engine.Tests;

public sealed class ModelTests
{
    /// <summary>A GLB file as another program would write it: each set of numbers is a buffer view and an accessor.</summary>
    private static byte[] File(string json, params (string Type, int ComponentType, Array Numbers)[] data)
    {
        using var binary = new MemoryStream();
        var views = new JsonArray();
        var accessors = new JsonArray();
        foreach (var (type, componentType, numbers) in data)
        {
            var bytes = new byte[Buffer.ByteLength(numbers)];
            Buffer.BlockCopy(numbers, 0, bytes, 0, bytes.Length);
            views.Add(
                new JsonObject
                {
                    ["buffer"] = 0,
                    ["byteOffset"] = binary.Length,
                    ["byteLength"] = bytes.Length,
                }
            );
            // Numbers per element, with 16 for MAT4 as the remaining case. Nine floats of VEC3
            // give a count of 9 / 3 = 3.
            var width = type switch
            {
                "SCALAR" => 1,
                "VEC2" => 2,
                "VEC3" => 3,
                "VEC4" => 4,
                _ => 16,
            };
            // Views and accessors grow in step, so accessors.Count, read before this Add, is the
            // index of the view just added.
            accessors.Add(
                new JsonObject
                {
                    ["bufferView"] = accessors.Count,
                    ["componentType"] = componentType,
                    ["type"] = type,
                    ["count"] = numbers.Length / width,
                }
            );
            binary.Write(bytes);
            // Pads to four bytes so that the next view starts aligned: 6 bytes of indices get 2
            // more, 36 bytes get none.
            binary.Write(new byte[(4 - bytes.Length % 4) % 4]);
        }
        var root = JsonNode.Parse(json)!.AsObject();
        // These replace whatever the JSON text holds under the same names, so accessor indices in
        // that text follow the order of the data arguments.
        root["bufferViews"] = views;
        root["accessors"] = accessors;
        root["buffers"] = new JsonArray(new JsonObject { ["byteLength"] = binary.Length });
        return new GlbFile(Encoding.UTF8.GetBytes(root.ToJsonString()), binary.ToArray()).Write();
    }

    /// <summary>A flag on a pole: one triangle, two bones, a blend shape and a clip.</summary>
    private static byte[] Flag() =>
        File(
            """
            {
              "scene": 0, "scenes": [{ "nodes": [0, 2] }],
              "nodes": [
                { "name": "Pole", "translation": [1, 2, 3], "rotation": [0, 0.70710678, 0, 0.70710678], "children": [1] },
                { "name": "Tip", "matrix": [1,0,0,0, 0,1,0,0, 0,0,1,0, 0,5,0,1] },
                { "name": "Cloth", "mesh": 0, "skin": 0 },
                { "name": "Spare" }
              ],
              "meshes": [{ "name": "Flag", "extras": { "targetNames": ["wind"] }, "primitives": [
                { "attributes": { "POSITION": 0, "TEXCOORD_0": 1, "JOINTS_0": 2, "WEIGHTS_0": 3 }, "targets": [{ "POSITION": 4 }], "material": 0 },
                { "attributes": { "POSITION": 0, "TEXCOORD_0": 1, "JOINTS_0": 2, "WEIGHTS_0": 3 }, "targets": [{ "POSITION": 4 }], "indices": 5 } ] }],
              "skins": [{ "joints": [0, 1], "inverseBindMatrices": 6 }],
              "materials": [{ "name": "Red", "pbrMetallicRoughness": { "baseColorFactor": [1, 0.2140411, 0, 0.5] } }],
              "animations": [{ "name": "Wave", "channels": [
                { "sampler": 0, "target": { "node": 1, "path": "translation" } }, { "sampler": 1, "target": { "node": 2, "path": "weights" } } ],
                "samplers": [{ "input": 7, "output": 8 }, { "input": 7, "output": 7 }] }]
            }
            """,
            ("VEC3", 5126, new float[] { 0, 0, 0, 1, 0, 0, 0, 1, 0 }),
            ("VEC2", 5126, new float[] { 0, 0, 1, 0, 0, 1 }),
            ("VEC4", 5121, new byte[] { 0, 9, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0 }),
            ("VEC4", 5126, new float[] { 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0 }),
            ("VEC3", 5126, new float[] { 0, 0, 0, 2, 0, 0, 0, 0, 0 }),
            ("SCALAR", 5123, new ushort[] { 2, 1, 0 }),
            ("MAT4", 5126, new float[] { 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -1, -2, -3, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1 }),
            ("SCALAR", 5126, new float[] { 0, 1 }),
            ("VEC3", 5126, new float[] { 0, 5, 0, 4, 5, 0 })
        );

    /// <summary>
    /// glTF is right-handed, and the reader converts by negating X. Positions, turns, triangle
    /// order, bind poses and blend shapes must all follow.
    /// </summary>
    [Fact]
    public void A_model_file_is_a_template_mirrored_in_x()
    {
        using var files = new AssetFolder().With("Flag.glb", Flag());
        using var app = files.Start();

        var flag = App.Assets.Load<ObjectTemplate>("Flag")!.Create();
        var cloth = flag.Find("Cloth")!.Require<SkinnedRenderer>();

        // Spare is missing from the scene's node list [0, 2]; it is still created, but inactive.
        // Tip is not listed because it is a child of Pole.
        Assert.Equal(["Pole", "Cloth", "Spare"], flag.Children.Select(child => child.Name));
        Assert.False(flag.Find("Spare")!.Active);
        Assert.Equal(new Vector3(-1, 2, 3), flag.Find("Pole")!.LocalPosition);
        // The quaternion is 90 degrees about Y. Mirroring X reverses the turn to -90, which reads
        // as 270.
        Assert.Equal(270, flag.Find("Pole")!.LocalAngles.Y, 3);
        Assert.Equal(new Vector3(0, 5, 0), flag.Find("Tip")!.LocalPosition);
        Assert.Equal([flag.Find("Pole"), flag.Find("Tip")], cloth.Bones);

        var mesh = cloth.Mesh!;
        Assert.Equal([Vector3.Zero, -Vector3.UnitX, Vector3.UnitY], mesh.Positions);
        // V is turned over as 1 - V, so (0, 0) becomes (0, 1).
        Assert.Equal([new Vector2(0, 1), Vector2.One, Vector2.Zero], mesh.Uvs);
        // Mirroring reverses the winding, so the last two corners of a triangle swap. The first
        // primitive has no indices and counts 0, 1, 2, which becomes 0, 2, 1; the second turns 2,
        // 1, 0 into 2, 0, 1.
        Assert.Equal(
            [
                [0, 2, 1],
                [2, 0, 1],
            ],
            mesh.Parts
        );
        Assert.Equal([0, 1, 1], mesh.Weights.Select(weight => weight.Bone0));
        // The file names joint 9 here with weight 0, although the skin has two joints. It must not
        // come out as an index outside Bones.
        Assert.Equal(0, mesh.Weights[0].Bone1);
        Assert.Equal(new Vector3(1, -2, -3), mesh.BindPoses[0].Translation);
        Assert.Equal(("wind", -2), (mesh.BlendShapes[0].Name, mesh.BlendShapes[0].Positions[1].X));

        Assert.Equal("Red", cloth.SharedMaterials[0].Name);
        // glTF stores this colour as linear; 0.2140411 is 0.5 in sRGB.
        Assert.Equal(0.5f, cloth.SharedMaterials[0].GetColor("_Color").G, 3);
        Assert.Equal("Wave", Assert.Single(flag.Require<ClipPlayer>().Clips).Name);
        // The name after # picks one piece of the model, with or without the extension before it.
        // The piece is the same instance that the created object uses.
        Assert.Same(mesh, App.Assets.Load<Mesh>("Flag.glb#Flag"));
        Assert.Same(cloth.SharedMaterials[0], App.Assets.Load<Material>("Flag#Red"));
        Assert.Equal(1, App.Assets.Load<AnimationClip>("Flag")!.Length);
    }

    [Fact]
    public void A_clip_of_a_model_moves_bones_and_blend_shapes()
    {
        using var files = new AssetFolder().With("Flag.glb", Flag());
        using var app = files.Start();
        var flag = App.Assets.Load<ObjectTemplate>("Flag")!.Create();

        _ = flag.Require<ClipPlayer>().Play("Wave");
        app.Seconds(0.5f);

        // Halfway through the one-second clip, X between 0 and 4 is 2, mirrored to -2. The weight
        // between 0 and 1 is 0.5, which the renderer counts as 50. The tolerances equal about
        // 0.025 and 0.03 seconds of playing.
        Assert.Equal(-2, flag.Find("Tip")!.LocalPosition.X, 0.1f);
        Assert.Equal(50, flag.Find("Cloth")!.Require<SkinnedRenderer>().GetBlendShape("wind"), 3f);
    }

    [Fact]
    public void A_written_model_reads_back_the_same_with_its_extensions()
    {
        using var app = TestApp.Start();
        var first = app.Finish(ModelFile.ReadAsync(Flag()));
        first.Root.Active = true;
        first.Nodes[0].LocalPosition = new Vector3(7, 8, 9);
        first.Nodes[2].Require<SkinnedRenderer>().SetBlendShape("wind", 25);
        var picture = new ImageTexture(2, 1) { Name = "Stripes", Repeat = true };
        picture.Pixels[0] = picture.Pixels[3] = 255;
        first.Materials[0].Set("_MainTex", picture);

        var file = ModelFile.Of(first.Root);
        // The extension holds a bare node index, which stays right only if the writer keeps the
        // order of file.Nodes. Looking the name up again below checks that.
        file.Json["extensions"] = new JsonObject
        {
            ["FLAGS"] = new JsonObject { ["pole"] = file.Nodes.Index().First(node => node.Item.Name == "Pole").Index },
        };
        // The second file is written from a ModelFile made of scene objects, the third from one
        // that was itself read, so both origins are covered.
        var second = app.Finish(ModelFile.ReadAsync(app.Finish(file.WriteAsync())));
        var third = app.Finish(ModelFile.ReadAsync(app.Finish(second.WriteAsync())));

        foreach (var read in (ModelFile[])[second, third])
        {
            Assert.False(read.Root.Active);
            Assert.Equal(["Pole", "Tip", "Cloth"], read.Nodes.Select(node => node.Name));
            Assert.Equal("Pole", read.Nodes[read.Json["extensions"]!["FLAGS"]!["pole"]!.GetValue<int>()].Name);
            Assert.Equal(new Vector3(7, 8, 9), read.Nodes[0].LocalPosition);
            var before = first.Meshes[0];
            var after = read.Meshes[0];
            // Writing has to undo the X mirroring and the V flip of reading, or these would differ
            // from the first read.
            Assert.Equal(before.Positions, after.Positions);
            Assert.Equal(before.Uvs, after.Uvs);
            Assert.Equal(before.Weights, after.Weights);
            Assert.Equal(before.BindPoses, after.BindPoses);
            Assert.Equal(before.Parts, after.Parts);
            Assert.Equal(before.BlendShapes[0].Positions, after.BlendShapes[0].Positions);
            Assert.Equal("wind", after.BlendShapes[0].Name);
            var cloth = read.Nodes[2].Require<SkinnedRenderer>();
            Assert.Equal(25, cloth.GetBlendShape("wind"));
            Assert.Equal([read.Nodes[0], read.Nodes[1]], cloth.Bones);
            Assert.Equal(0.5f, read.Materials[0].GetColor("_Color").G, 3);
            Assert.Equal(("Stripes", true), (read.Textures[0].Name, read.Textures[0].Repeat));
            Assert.Equal(picture.Pixels, ((ImageTexture)read.Materials[0].GetTexture("_MainTex")!).Pixels);
        }
    }

    [Fact]
    public void A_template_with_a_broken_model_shows_the_rest_of_it()
    {
        // Flag.glb is cut short as a file, while Lies.glb is a complete GLB whose node refers to a
        // missing child. Neither may keep Tree from being created.
        using var files = new AssetFolder()
            .With("Flag.glb", Flag()[..^40])
            .With("Lies.glb", new GlbFile("""{ "nodes": [{ "children": [7] }] }"""u8.ToArray(), default).Write())
            .With("Yard.xml", """<Object name="Yard"><Use template="Flag" /><Use template="Lies" /><Object name="Tree" /></Object>""");
        using var app = files.Start();

        Assert.NotNull(App.Assets.Load<ObjectTemplate>("Yard")!.Create().Find("Tree"));

        app.ExpectError("Flag.glb: The GLB file ends too early.");
        app.ExpectError("Yard.xml(1): There is no template 'Flag'.");
        app.ExpectError("Lies.glb: The model has no node 7.");
    }

    [Fact]
    public void A_broken_file_is_a_clear_error_whatever_is_broken()
    {
        using var app = TestApp.Start();
        var flag = Flag();
        var chance = new Random(1);
        for (var i = 0; i < 3000; i++)
        {
            // One file in ten is cut at a random length. The others are copies, because flag must
            // stay whole for later rounds.
            var broken = i % 10 == 0 ? flag[..chance.Next(flag.Length)] : (byte[])flag.Clone();
            // The first 20 bytes, the GLB header and first chunk header, are left alone so that
            // damage reaches what follows. Shorter files have no index to change. Three changes in
            // four write a digit, which can leave the JSON readable but with a wrong number.
            for (var change = 0; change < 3 && broken.Length > 20; change++)
                broken[chance.Next(20, broken.Length)] = (byte)(chance.Next(4) == 0 ? chance.Next(256) : '0' + chance.Next(10));
            try
            {
                // Damage may also go unnoticed, but if this throws, it has to be
                // InvalidDataException; another exception type fails the test.
                ModelTree.Make(Model.Read(broken), SceneObject.OutsideScene("Model"));
            }
            catch (InvalidDataException) { }
        }
        Assert.Throws<InvalidDataException>(() => Model.Read(new byte[100]));
    }

    [Fact]
    public void A_small_file_whose_nodes_are_nested_without_end_is_refused_at_once()
    {
        using var app = TestApp.Start();
        // Node 0 holds node 1, and so on to the empty node 60000. Plain recursion down such a
        // chain could exhaust the stack, which ends a .NET process and cannot be caught.
        var nodes = string.Join(',', Enumerable.Range(1, 60_000).Select(child => $$"""{"children":[{{child}}]}"""));
        var file = new GlbFile(Encoding.UTF8.GetBytes($$"""{"nodes":[{{nodes}},{}]}"""), default).Write();

        Assert.Throws<InvalidDataException>(() => ModelTree.Make(Model.Read(file), new SceneObject("Model")));
        Assert.InRange(App.Scene.Roots.Sum(CountBelow), 0, 1000);

        static int CountBelow(SceneObject root) => 1 + root.Children.Sum(CountBelow);
    }

    /// <summary>
    /// The cases are a loop, a shared child, an index past the end and an accessor larger than the
    /// 8 bytes of data. The last asks for 2,000,000,000 * 12 = 24,000,000,000 bytes, more than 32
    /// bits hold, so a size check in int arithmetic would overflow.
    /// </summary>
    [Theory]
    [InlineData("""{ "nodes": [{ "children": [1] }, { "children": [0] }] }""", "Node 0 is below itself.")]
    [InlineData("""{ "nodes": [{ "children": [2] }, { "children": [2] }, {}] }""", "Node 2 has two parents.")]
    [InlineData("""{ "nodes": [{ "children": [7] }] }""", "The model has no node 7.")]
    [InlineData(
        """{ "nodes": [{ "mesh": 0 }], "meshes": [{ "primitives": [{ "attributes": { "POSITION": 0 } }] }], "accessors": [{ "count": 2000000000, "componentType": 5126, "type": "VEC3" }] }""",
        "Accessor 0 leaves the file."
    )]
    public void A_file_with_invalid_references_is_refused(string json, string message)
    {
        using var app = TestApp.Start();
        var file = new GlbFile(Encoding.UTF8.GetBytes(json), new byte[8]).Write();

        var error = Assert.Throws<InvalidDataException>(() => ModelTree.Make(Model.Read(file), new SceneObject("Model")));

        Assert.Equal(message, error.Message);
    }
}
