/*
 * Checks the export of dressed avatars to VRM files. Most tests dress a character, run
 * AvatarVrmExporter through Export, then read the bytes back as a ModelFile and compare bones,
 * meshes, textures and spring chains with the live avatar. Others compare the scene before and
 * after an export, scan the shipped bundles for names that the export's sorting depends on, and
 * follow the spring simulation step by step against a formula. The validator check also needs
 * Node.js and the script in the tools folder.
 */
using System.Diagnostics;
using System.IO.Compression;
using System.Text.RegularExpressions;
using Engine;

namespace Tesmira.Avatars;

public sealed class VrmExportTests
{
    private const string Dressed = "Ha0004:6 SC0001 Sh0006 AH0002 DC0001 DT0001 CC0002";

    [Theory]
    [InlineData("F001", Dressed, false)]
    [InlineData("F001", Dressed, true)]
    [InlineData("M001", "Wi0001 FM0003 To0004:2 Bo0003 Sh0001 AG0001 AB0001 BD0002 Na0001 Ea0003", true)]
    public void A_file_passes_the_validator_and_comes_back_as_tall_as_the_avatar(string body, string items, bool isReduced)
    {
        using var room = new DressingRoom();
        using var own = room.Dress(DressingRoom.Look(body, items, tall: 0.3f))!;
        room.App.Seconds(0.5f);
        var option = isReduced ? ExportOption.ReductionLightweight : ExportOption.SpecifyForCluster;
        option.PerfectSyncEnabled = isReduced;
        option.ReductionOption = new ReductionOption { MeshReductionQuality = 0.4f };

        var file = Export(room, own, option);

        Assert.Equal("", FaultsOf(file));
        var model = room.App.Finish(ModelFile.ReadAsync(file));
        var vrm = VrmFile.Of(model.Json);
        // The exported skeleton must have its rotations and scales worked into the positions, so
        // every node is left with none of its own.
        Assert.All(model.Nodes, node => Assert.Equal((Quaternion.Identity, Vector3.One), (node.LocalRotation, node.LocalScale)));
        var bones = vrm.Humanoid.HumanBones.ToDictionary(bone => bone.Bone, bone => model.Nodes[bone.Node].Position);
        Assert.True(bones["leftToes"].Z < bones["leftFoot"].Z, "It faces -Z.");
        // An upper arm and a hand at one height mean that the arms are stretched out sideways,
        // though the avatar stood in another pose.
        Assert.Equal(bones["leftUpperArm"].Y, bones["leftHand"].Y, 0.01f);
        Assert.Equal(own.CharacterView!.GetTransform(Bone.Head)!.Position.Y, bones["head"].Y, 0.07f);
        // The lowest point of the meshes with skin weights must touch the ground at 0.
        Assert.Equal(0, model.Meshes.Where(mesh => mesh.Weights.Length > 0).Min(mesh => mesh.Bounds.Min.Y), 0.02f);

        var clips = vrm.BlendShapeMaster.BlendShapeGroups;
        // Perfect sync adds 52 clips behind the 18 standard ones, 70 in all. The first clip is
        // left out of the check for binds.
        Assert.Equal(isReduced ? 18 + 52 : 18, clips.Count);
        Assert.Equal(["FaceEyes.eyeBlink_L"], ShapesOf("blink_l"));
        Assert.All(clips.Take(18).Skip(1), clip => Assert.NotEmpty(clip.Binds!));
        var chains = vrm.SecondaryAnimation.BoneGroups.Select(chain => model.Nodes[chain.Bones[0]].Name).ToList();
        Assert.Contains(chains, name => name.Contains("Hair") && name.EndsWith('2'));
        // What follows holds for a reduced export alone: perfect sync clips, shared atlas
        // materials, two skins and fewer triangles.
        if (!isReduced)
            return;
        Assert.Equal(["Eyebrows.EyebrowsUpper_L", "FaceEyes.eyeWide_L"], ShapesOf("eyewideleft").Order());
        Assert.Equal(["Atlas_AccOpaque", "Atlas_BodyOpaque", "Atlas_FaceOpaque"], model.Materials.Select(material => material.Name).Order());
        Assert.Equal(2, model.Json["skins"]!.AsArray().Count);
        // Quality 0.4 aims at a share of the triangles, so the ratio has a wide range instead of
        // an exact value.
        Assert.InRange(Triangles(model.Root) / Triangles(own.CharacterView.Owner), 0.3f, 0.7f);

        IEnumerable<string> ShapesOf(string kind) =>
            clips.First(clip => clip.Kind == kind).Binds!.Select(bind => model.Meshes[bind.Mesh].BlendShapes[bind.Index].Name);
    }

    [Fact]
    public void An_export_leaves_the_avatar_and_the_scene_as_they_were_even_when_it_is_cancelled()
    {
        using var room = new DressingRoom();
        using var own = room.Dress(DressingRoom.Look("F001", Dressed))!;
        // An animated pose would change between the two snapshots and hide what the export itself
        // altered.
        own.CharacterView!.Animator.Enabled = false;
        room.App.Seconds(0.5f);
        var before = State();

        using var leaving = new CancellationTokenSource();
        var cancelled = new AvatarVrmExporter(own.CharacterView.Owner, "avatar").ExportCore(ExportOption.Default, leaving.Token);
        // The export has already started when the token is cancelled, so it must undo whatever it
        // did up to that point.
        leaving.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => room.App.Finish(cancelled));
        Export(room, own, ExportOption.ReductionLightweight);

        // One comparison covers both exports, since a trace left by the cancelled one would still
        // be there after the complete one.
        Assert.Equal(before, State());

        // Describes every object in the scene as a line of text. Sums over UVs and positions stand
        // for whole meshes, so an edited or exchanged mesh shows up without a copy being kept.
        // Objects without a renderer leave those fields blank.
        static List<string> State() =>
            [
                .. from part in App.Scene.Roots.SelectMany(root => root.SelfAndBelow())
                let renderer = part.Get<Renderer>()
                let mesh = renderer?.GetMesh()
                select $"{part.Name} {part.LocalPosition} {mesh?.Uvs.Sum(uv => uv.X)} {mesh?.Positions.Sum(point => point.Z)} {mesh?.Colors.Length} {renderer?.Materials[0].GetColor("_RimColor")}",
            ];
    }

    [Fact]
    public void Costume_colours_are_baked_into_the_textures_and_the_springs_of_a_skirt_are_adjusted()
    {
        using var room = new DressingRoom();
        using var own = room.Dress(DressingRoom.Look("F001", "SC0001 Sh0003"))!;
        var boots = own.CharacterView!.Owner.GetAllBelow<SkinnedRenderer>().First(renderer => renderer.Owner.Name.StartsWith("Sh"));
        boots.Materials.First(CostumeColors.IsCostumeShader).Set("_CostumeLayerColor1", new Color(0, 1, 0));

        var model = room.App.Finish(ModelFile.ReadAsync(Export(room, own, ExportOption.Default)));

        var exported = model.Root.Find(boots.Owner.Name)!.Require<SkinnedRenderer>();
        var texels = exported
            .Mesh!.Parts.Zip(exported.SharedMaterials)
            .SelectMany(part => part.First.Select(vertex => TexelAt(part.Second, exported.Mesh.Uvs[vertex])));
        // Counts corners whose texel is clearly green and opaque. The share must be neither near
        // 0, which would mean the colour was lost, nor 1, as other parts of the boots keep their
        // own colours.
        Assert.InRange(texels.Average(texel => texel is [< 30, > 120, < 30, 255] ? 1 : 0), 0.2, 0.95);
        // Many triangles of a skirt are mapped along a mere line.
        var skirt = model.Root.Find("SC0001_F001_Dress_Waist_Mesh")!.Require<SkinnedRenderer>();
        // A triangle squeezed into a line covers no area of the texture, so a bake that only fills
        // areas would miss its texels. Red of at least 60 at every corner shows that they were
        // painted.
        Assert.All(
            skirt.Mesh!.Parts.Zip(skirt.SharedMaterials),
            part => Assert.DoesNotContain(part.First, vertex => TexelAt(part.Second, skirt.Mesh.Uvs[vertex])[0] < 60)
        );
        // Keyed by the last part of the first bone's name, such as SkirtFrontLeft1. Two chains
        // with the same ending would make ToDictionary throw.
        var chains = VrmFile.Of(model.Json).SecondaryAnimation.BoneGroups.ToDictionary(chain => model.Nodes[chain.Bones[0]].Name.Split('_')[^1]);
        Assert.Equal(
            (0.03f, 0.5f, Bone.Hips),
            (chains["SkirtFrontLeft1"].HitRadius, chains["SkirtFrontLeft1"].DragForce, model.Nodes[chains["SkirtFrontLeft1"].Center].Name)
        );
        var back = own.CharacterView.Owner.Require<SpringManager>().Bones.First(spring => spring.Bone.Name.EndsWith("SkirtBackLeft1"));
        Assert.Equal(back.Radius * 1.2f, chains["SkirtBackLeft1"].HitRadius, 0.0001f);

        static byte[] TexelAt(Material material, Vector2 uv)
        {
            // Turns a UV into a byte offset of row, column and four bytes a texel. In a 4 by 4
            // texture, (0.5, 0.25) is row 1, column 2, so (4 + 2) * 4 = 24. Both coordinates must
            // be below 1.
            var texture = (ImageTexture)material.GetTexture("_MainTex")!;
            return texture.Pixels.Slice(((int)(uv.Y * texture.Height) * texture.Width + (int)(uv.X * texture.Width)) * 4, 4).ToArray();
        }
    }

    [Fact]
    public void Every_item_bears_the_names_by_which_the_export_sorts_meshes_and_chains()
    {
        // Faults are gathered over all bundles, so that one failure lists every bad name at once.
        var faults = new List<string>();
        var meshes = 0;
        foreach (var zip in Directory.GetFiles(Path.Combine(AppSetup.ContentFolder, "bundles"), "*.zip", SearchOption.AllDirectories))
        {
            using var bundle = ZipFile.OpenRead(zip);
            foreach (var entry in bundle.Entries.Where(entry => entry.FullName.Contains("/Avatar/") && entry.Name.Contains("_F001_")))
            {
                var text = entry.Name.EndsWith(".xml") || entry.Name.EndsWith("_Dynamics.csv") ? new StreamReader(entry.Open()).ReadToEnd() : "";
                foreach (var mesh in Regex.Matches(text, """name="([^"]+)">\s*<(Skinned|Mesh)Renderer""").Select(match => match.Groups))
                    if (VrmMaterialReducer.AtlasOf(mesh[1].Value, mesh[2].Value == "Skinned") == null)
                        faults.Add(mesh[1].Value);
                    else
                        meshes++;
                if (entry.Name.EndsWith(".csv"))
                    faults.AddRange(
                        SpringTable
                            .MergeCsvs([text])
                            .SpringBones.Select(fields => fields[0])
                            .Where(bone => !Regex.IsMatch(bone, "Hair.*[123]$|Skirt(Front|Left|Right|Back)|Acc(Left|Right)Ear"))
                    );
            }
        }
        Assert.Empty(faults);
        // Guards against a pass on nothing, should the folder be empty or the pattern stop
        // matching.
        Assert.True(meshes > 100, $"Only {meshes} meshes were found.");
    }

    [Theory]
    [InlineData(0.4f)]
    [InlineData(0.98f)]
    [InlineData(1f)]
    public void A_VRM_spring_follows_the_formats_formula_at_every_drag(float drag)
    {
        using var app = TestApp.Start();
        var root = new SceneObject("Root");
        var bone = new SceneObject("Hair", root);
        var springs = root.Add<SpringManager>();
        const float Length = 0.1f;
        springs.Add(
            new SpringBone(bone, new Vector3(0, -Length, 0))
            {
                IsVrm = true,
                DragForce = drag,
                StiffnessForce = 60 / Length,
                SpringForce = new Vector3(0, 0, 30),
            }
        );
        // Turning the root after the spring was added leaves the tip behind, so that it has a way
        // to swing.
        root.Angles = new Vector3(0, 0, 80);
        var tip = new Vector3(0, -Length, 0);
        var before = new Vector3(0, -Length, 0);
        for (var step = 0; step < 20; step++)
        {
            springs.UpdateDynamics();
            (tip, before) = (Vector3.Normalize(tip + (tip - before) * (1 - drag) + (-root.Up + new Vector3(0, 0, 0.5f)) / 60) * Length, tip);
            Assert.Equal(0, Vector3.Distance(tip, -bone.Up * Length), 0.0005f);
        }
    }

    /// <summary>
    /// Runs frames until the task has ended, with a short sleep in between so that work on other
    /// threads gets time. Finish then hands out the result or throws the export's exception.
    /// </summary>
    private static byte[] Export(DressingRoom room, CharacterViewLoadContext avatar, ExportOption option)
    {
        var export = new AvatarVrmExporter(avatar.CharacterView!.Owner, "avatar").ExportCore(option, default);
        while (!export.IsCompleted)
        {
            room.App.Frames();
            Thread.Sleep(1);
        }
        return room.App.Finish(export);
    }

    /// <summary>
    /// Counts inactive renderers too. The result is a float so that dividing two counts keeps the
    /// fraction.
    /// </summary>
    private static float Triangles(SceneObject root) =>
        root.GetAllBelow<Renderer>(inactiveToo: true).Sum(renderer => renderer.GetMesh()!.Parts.Sum(corners => corners.Length / 3));

    /// <summary>What gltf-validator finds wrong.</summary>
    private static string FaultsOf(byte[] file)
    {
        var path = Path.GetTempFileName();
        File.WriteAllBytes(path, file);
        var script = Path.Combine(AppSetup.ContentFolder, "..", "..", "tools", "npm", "check-models.js");
        using var node = Process.Start(new ProcessStartInfo("node", [script]) { RedirectStandardInput = true, RedirectStandardOutput = true })!;
        node.StandardInput.Write(path);
        // Closing the input tells the script that the path is complete.
        node.StandardInput.Close();
        // The output is read to its end before waiting for the exit. The other way round, a full
        // pipe could stop the script while this thread waits for it.
        var faults = node.StandardOutput.ReadToEnd();
        node.WaitForExit();
        File.Delete(path);
        // Checked after the temporary file is deleted, so that a failing script leaves none
        // behind.
        Assert.Equal(0, node.ExitCode);
        return faults;
    }
}
