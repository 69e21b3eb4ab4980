/*
 * Checks characters from the moment a look is put on until it is changed, photographed or
 * released. A DressingRoom starts the app with the real content and makes looks, and its factory
 * turns each look into a load context that owns the character view. The tests then read the scene
 * itself: object names, bone transforms, blend shapes and material colours. Engine.App is static
 * while room.App drives the frames, so a test has to keep its room open for as long as it uses a
 * character.
 */
using Engine;
using HttpClient = Tesmira.Core.HttpClient;

namespace Tesmira.Avatars;

public sealed class CharacterTests
{
    [Theory]
    [InlineData("F001", "Ha0004:5 To0005 Bo0002 Sh0002 AG0001")]
    [InlineData("M001", "Ha0002:6 SC0002 Sh0001 AH0001")]
    public void A_look_becomes_a_character_that_wears_all_of_it(string body, string items)
    {
        using var room = new DressingRoom();
        var look = DressingRoom.Look(body, items);
        using var context = room.Dress(look);
        var character = context!.CharacterView!;

        Assert.True(character.Owner.ActiveInScene);
        Assert.Equal(body, character.Original.ToString());
        // The background and the mouth are left out of the search by name; the mouth part is
        // loaded as a parameter, as the error text in the next test shows.
        var meshes = look.Where(part => part.Slot is not (Slot.Background or Slot.FaceMouth)).Select(part => character.Owner.Find(part.Name));
        Assert.All(meshes, mesh => Assert.NotNull(mesh));
        // A null among the bones would mean a mesh that was not fully bound to this skeleton.
        Assert.All(character.Owner.GetAllBelow<SkinnedRenderer>(), renderer => Assert.DoesNotContain(null, renderer.Bones));
        // The character has to be the only root, so loading may leave no helper objects behind in
        // the scene.
        Assert.Equal(character.Owner, Assert.Single(App.Scene.Roots));
    }

    /// <summary>
    /// The two slots fail in different loaders, which the kind in the logged message tells apart.
    /// Either failure has to give up the whole look.
    /// </summary>
    [Theory]
    [InlineData(Slot.Trunk, "NormalPart")]
    [InlineData(Slot.FaceMouth, "FaceMouthParameter")]
    public void A_look_with_a_missing_part_creates_no_avatar_and_logs_the_part(string slot, string kind)
    {
        using var room = new DressingRoom();
        var messages = new List<string>();
        // The log is subscribed to before dressing, because the error is written while the look
        // loads.
        using var _ = App.Log.Written.Subscribe(entry => messages.Add(entry.Message));
        var look = DressingRoom.Look("F001", "To0005").ConvertAll(part => part.Slot == slot ? part with { Name = "To9999_F001_Gone" } : part);

        Assert.Null(room.Dress(look));
        room.App.Frames();
        Assert.Empty(App.Scene.Roots);
        Assert.Contains(messages, message => message.Contains($"Load Error {kind}: To9999_F001_Gone"));
    }

    [Theory]
    [InlineData("F001")]
    [InlineData("M001")]
    public void On_stage_plain_clothes_replace_items_that_cannot_be_loaded(string body)
    {
        using var room = new DressingRoom();
        // These seven slots get a name that does not exist. With mayLackItems the load still
        // succeeds and reports exactly these parts in Missing.
        string[] clothes = [Slot.Trunk, Slot.LeftArm, Slot.RightArm, Slot.Waist, Slot.Legs, Slot.Hair, Slot.Shoes];
        var look = DressingRoom.Look(body, "Sh0001").ConvertAll(part => clothes.Contains(part.Slot) ? part with { Name = $"{body}_Gone" } : part);

        using var context = room.App.Finish(room.Factory.CreateCharacterViewAsync(look, null, default, mayLackItems: true))!;

        Assert.Equal(clothes.Order(), context.Missing.Select(static part => part.Slot).Order());
        // The count is the same as if nothing had failed: a replaced part still has its
        // SlotPartView, and two parts of the look have none.
        Assert.Equal(look.Count - 2, context.CharacterView!.Owner.GetAllBelow<SlotPartView>().Count());
    }

    /// <summary>
    /// Headwear is held by disposables, and each one undoes its own change when disposed. The hat
    /// therefore goes hidden, shown, hidden and shown again as the two nested scopes open and
    /// close.
    /// </summary>
    [Fact]
    public void A_photo_shows_the_own_hat_that_a_gift_replaces()
    {
        using var room = new DressingRoom();
        var look = DressingRoom.Look("F001", "AH0001");
        using var context = room.Dress(look);
        var character = context!.CharacterView!;
        var hat = character.Owner.Find(look.Find(static part => part.Slot == Bone.AccFrontCenterHair)!.Name)!;

        using (character.WearOnHead(new SceneObject("Gift"), HeadwearRank.Gift))
        {
            Assert.False(hat.ActiveInScene);
            using (character.WearOwnHat())
                Assert.True(hat.ActiveInScene);
            Assert.False(hat.ActiveInScene);
        }
        Assert.True(hat.ActiveInScene);
    }

    [Fact]
    public void Of_all_headwear_one_piece_is_seen()
    {
        using var room = new DressingRoom();
        using var context = room.Dress(DressingRoom.Look("F001", "AH0001"));
        var character = context!.CharacterView!;
        SceneObject[] worn = [.. new[] { "WinnersCrown", "Beret", "TopHat", "Halo" }.Select(name => new SceneObject(name, character.Owner))];
        // Each piece gets a child because the check below reads Children[0].ActiveInScene, which
        // is false whether the piece itself or only its model is switched off.
        foreach (var headwear in worn)
            _ = new SceneObject("Model", headwear);
        IDisposable[] taken =
        [
            character.WearOnHead(worn[0], HeadwearRank.Prop),
            character.WearOnHead(worn[1], HeadwearRank.Gift),
            character.WearOnHead(worn[2], HeadwearRank.Gift),
            character.WearOnHead(worn[3], HeadwearRank.Halo),
        ];

        // This is the order in which the pieces come into view: the prop first, then the gift put
        // on last, then the earlier gift, and the halo at the end. Between equal ranks the newer
        // piece wins.
        foreach (var next in new[] { 0, 2, 1, 3 })
        {
            // Pieces from earlier rounds are already destroyed but still in the array, so the null
            // test has to come before Children is read.
            Assert.Equal(worn[next].Name, Assert.Single(worn, static headwear => headwear != null && headwear.Children[0].ActiveInScene).Name);
            taken[next].Dispose();
            worn[next].DestroyNow();
        }
    }

    [Fact]
    public void A_creators_item_counts_as_missing_until_its_pictures_have_loaded()
    {
        using var room = new DressingRoom();
        // The server's handler captures this variable, so setting it to true later turns the same
        // address from error 500 into a picture.
        var isWell = false;
        using var server = new TinyServer(context =>
            TinyServer.Answer(context, isWell ? 200 : 500, new ImageTexture(2, 2).Encode(ImageFormat.Png), "image/png")
        );
        var configuration = new ConfigurationLabo();
        configuration.SetConfiguration(new() { ServerUrl = server.Address });
        // A fresh cache folder makes sure that the picture has to come from the server and not
        // from an earlier run.
        var folder = Directory.CreateTempSubdirectory();
        using var pictures = new NetworkImageFileCacheService(new NetworkImageRepository(new HttpClient()), folder.FullName);
        var container = new Container();
        container.Bind<CreatorItems>().ToInstance(new CreatorItems(pictures, configuration));
        // The factory has to receive these CreatorItems before it loads the look, or it would not
        // ask the test server for the picture.
        container.Inject(room.Factory);
        var look = DressingRoom
            .Look("F001", "ToB0001")
            .ConvertAll(part =>
                part.Slot == Slot.Trunk
                    ? part with
                    {
                        IsCreator = true,
                        VariantParams = [new() { Type = AvatarCreatorVariantParam.TypeTexture1, Values = ["comet"] }],
                    }
                    : part
            );

        using var context = room.App.Finish(room.Factory.CreateCharacterViewAsync(look, null, default, mayLackItems: true))!;
        var tee = Assert.Single(context.Missing);
        Assert.Equal(Slot.Trunk, tee.Slot);
        using var owner = new AssetBundleMemoryUnLoader();
        // The same part is asked for before and after the server recovers, so a failed download
        // must not be remembered as final.
        Assert.False(room.App.Finish(room.Factory.CanLoadAsync(tee, owner, default)));
        isWell = true;
        Assert.True(room.App.Finish(room.Factory.CanLoadAsync(tee, owner, default)));
        folder.Delete(recursive: true);
    }

    [Fact]
    public void A_missing_part_fails_at_once_even_without_a_network()
    {
        using var room = new DressingRoom();
        // The skeleton is fetched while the network is still there. Without it the load could fail
        // for want of a skeleton, and the test would say nothing about the missing part.
        room.App.Finish(MyResources.LoadBaseSkeletonAsync(Original.F001, default));
        room.GoOffline();
        var look = DressingRoom.Look("F001", "To0005").ConvertAll(part => part.Slot == Slot.Ears ? part with { Name = "Ea9999_F001_Gone" } : part);
        Assert.Null(room.Dress(look));
    }

    [Fact]
    public void Make_up_is_drawn_on_the_face()
    {
        using var room = new DressingRoom();
        using var owner = new AssetBundleMemoryUnLoader();
        using var boy = room.Dress(DressingRoom.Look("M001", "Ha0002:4"))!;
        var eyes = Face("FaceEyes");
        var mouth = Face("FaceMouth");
        var red = new ImageTexture(4, 4);
        // Pixels are four bytes each, so the first four become 255, 0, 0, 255: opaque red.
        for (var i = 0; i < red.Pixels.Length; i++)
            red.Pixels[i] = (byte)(i % 4 is 0 or 3 ? 255 : 0);
        red.Apply();
        using var decals = new FaceDecals(
            [
                new FaceDecalParameter
                {
                    Type = FaceDecalType.Cheek,
                    Tex = red,
                    Uv1Left = new(8, 8, 0.2f, 0),
                    Uv2Right = new(8, 8, -0.2f, 0),
                },
            ],
            Load("FaceDecalRenderMaterial"),
            Load("BeardRenderTexture")
        );

        decals.Update(eyes, mouth, null);
        // The decal is shifted by 0.2 to either side of the middle, so red is expected at 0.3 and
        // 0.7 but not between them at 0.5.
        Assert.Equal((true, false, true), (IsRedAt(0.3f), IsRedAt(0.5f), IsRedAt(0.7f)));

        SkinnedRenderer Face(string slot) =>
            boy.CharacterView!.Owner.GetAllBelow<SkinnedRenderer>().First(renderer => renderer.Owner.Name.Contains(slot));

        Material Load(string name) => room.App.Finish(MyResources.LoadMaterialAsync(name, owner, default))!;

        // Copies one pixel at half height out of the render target that the decals left in the
        // eyes' overrides. The limits of 200 and 50 leave room for blending and rounding.
        bool IsRedAt(float x)
        {
            var painted = (RenderTarget)eyes.Overrides!.GetTexture("_DecalTex")!;
            var pixel = new ImageTexture(1, 1);
            pixel.ReadFrom(painted, new Rect((int)(x * painted.Width), painted.Height / 2, 1, 1));
            return pixel.Pixels[0] > 200 && pixel.Pixels[1] < 50;
        }
    }

    [Fact]
    public void A_one_sided_accessory_is_worn_on_its_side()
    {
        using var room = new DressingRoom();
        var look = DressingRoom.Look("F001", "AA0001 AA0002");
        using var girl = room.Dress(look)!;
        Assert.Equal((Bone.LeftHand, Bone.RightHand), (HandWith("ACC_LeftWrist"), HandWith("ACC_RightWrist")));

        // Finds the side by measuring: the hand bone nearest to the centre of the accessory's
        // first renderer is the one that wears it. This also works when the mesh is not parented
        // to the hand.
        string HandWith(string slot)
        {
            var worn = girl.CharacterView!.Owner.Find(look.Single(part => part.Slot == slot).Name)!;
            var middle = worn.GetAllBelow<Renderer>().First().Bounds.Center;
            return new[] { Bone.LeftHand, Bone.RightHand }.MinBy(hand => Vector3.Distance(girl.CharacterView!.GetTransform(hand)!.Position, middle))!;
        }
    }

    [Theory]
    [InlineData("F001")]
    [InlineData("M001")]
    public void Every_bone_moves_some_skin(string body)
    {
        using var room = new DressingRoom();
        using var character = room.Dress(DressingRoom.Look(body, ""))!;
        var moved = new HashSet<string>();
        foreach (var renderer in character.CharacterView!.Owner.GetAllBelow<SkinnedRenderer>())
        foreach (var weight in renderer.Mesh!.Weights)
            if (weight.Weights.X > 0.3f)
                moved.Add(renderer.Bones[weight.Bone0]!.Name);

        // These two bones are allowed to move no skin, as are those with Breast in their names,
        // which the filter below leaves out.
        string[] stiff = [Bone.Root, Bone.HeadPivot];
        Assert.Equal([], Bone.Names.Except(moved).Except(stiff).Where(name => !name.Contains("Breast")));
    }

    [Theory]
    [InlineData("F001")]
    [InlineData("M001")]
    public void The_taller_a_body_the_smaller_its_head_and_the_longer_its_chin(string body)
    {
        using var room = new DressingRoom();
        using var character = room.Dress(DressingRoom.Look(body, ""))!;
        var owner = character.CharacterView!.Owner;
        var size = owner.GetBelow<BodySizeChanger>(inactiveToo: true)!;
        var mouth = owner.GetAllBelow<SkinnedRenderer>().First(static renderer => renderer.Owner.Name.Contains("FaceMouth"));
        // ToList finishes all five sizes before anything is compared. Grow reshapes the same
        // character each time, so its values have to be read right after each change.
        var sizes = new[] { 0, 0.35f, 0.7f, 0.85f, 1 }.Select(Grow).ToList();

        // Distinct drops repeats, so the lists match only if each body is strictly larger than the
        // one before; two equal sizes would make them differ in length. The heads are checked the
        // same way downwards.
        Assert.Equal(sizes.Select(static size => size.Body).Distinct().Order(), sizes.Select(static size => size.Body));
        Assert.Equal(sizes.Select(static size => size.Head).Distinct().OrderDescending(), sizes.Select(static size => size.Head));
        // The chin is neutral at 0.7 and moves evenly to either side: 0.35 is half of the way down
        // and gives -50, 0.85 is half of the way up to 1 and gives 50.
        Assert.Equal([-100, -50, 0, 50, 100], sizes.Select(static size => size.Chin));

        (float Body, float Head, int Chin) Grow(float tall)
        {
            size.ApplyBodySize(tall, OriginalUtil.Parse(body, Original.F001));
            // Lengthening and shortening are two separate blend shapes, so their difference gives
            // one signed number.
            var chin = mouth.GetBlendShape("FaceMouth.chinExpansion") - mouth.GetBlendShape("FaceMouth.chinContraction");
            return (size.RootScale.CurrentValue, owner.Find(Bone.Head)!.LocalScale.X, (int)MathF.Round(chin));
        }
    }

    /// <summary>
    /// Two characters wear the same look and only the first is changed. The second shows whether
    /// materials or bones are shared between them by mistake.
    /// </summary>
    [Fact]
    public void Colours_and_sizes_change_at_once_and_on_this_character_alone()
    {
        using var room = new DressingRoom();
        var look = DressingRoom.Look("F001", "Ha0004:5 To0006 Bo0002");
        using var first = room.Dress(look)!;
        using var second = room.Dress(look)!;
        var before = first.CharacterView;
        List<Part> next =
        [
            .. look.Select(part =>
                part.Slot switch
                {
                    Slot.Hair => part with { Color1 = "#112233", Color2 = "#000000", Color3 = "#ffffff" },
                    Slot.Trunk => part with { Texture = "0002", BustSize = 0 },
                    Slot.FaceEyes => part with { Texture = "0005" },
                    Slot.Rearhead => part with { Color1 = "#604030", Color2 = "#805040", Color3 = "#a07060", Tall = 0 },
                    _ => part,
                }
            ),
        ];
        // A mixed skin colour instead of a prepared one needs other textures.
        Assert.False(first.IsCompatibleParts(next));
        // The original skin colours are put back and only the height stays changed, which makes
        // the look one that the loaded character can take on.
        next = [.. next.Select(part => part.Slot == Slot.Rearhead ? look.Find(other => other.Slot == Slot.Rearhead)! with { Tall = 0 } : part)];
        Assert.True(first.IsCompatibleParts(next));
        first.UpdateCharacterView(next);

        // The view has to be the same object as before: the update works on the loaded character
        // and does not build a new one.
        Assert.Same(before, first.CharacterView);
        Assert.Equal("#112233", ColorOf(first, "_Hair_Mesh", "_BaseHairColor"));
        // The eye and costume colours were not given directly; they follow from the new texture
        // numbers 0005 and 0002.
        Assert.Equal("#FF64AE", ColorOf(first, "FaceEyes_Mesh", "_BaseIrisColor"));
        Assert.Equal("#7FC0A4", ColorOf(first, "_Trunk_Mesh", "_CostumeLayerColor1"));
        Assert.Equal(0.78f, before!.GetTransform(Bone.Root)!.LocalScale.X, 0.001f);
        Assert.Equal(0.1f, before.GetTransform(Bone.LeftBreast2)!.LocalScale.X, 0.001f);
        Assert.Equal("#FFA1C2", ColorOf(second, "_Hair_Mesh", "_BaseHairColor"));
        Assert.Equal("#F6F8FB", ColorOf(second, "_Trunk_Mesh", "_CostumeLayerColor1"));
        // The second character still has the default height of 0.7, where the root scale is 1; the
        // first went to 0 and shrank to 0.78.
        Assert.Equal(1, second.CharacterView!.GetTransform(Bone.Root)!.LocalScale.X);

        // Another hair item needs other meshes, so it cannot be reached by an update. After a
        // release even the look that was just worn is refused, as there is no character left to
        // update.
        Assert.False(first.IsCompatibleParts(DressingRoom.Look("F001", "Ha0003 To0006 Bo0002")));
        first.ReleaseCharacterView();
        Assert.False(first.IsCompatibleParts(next));
    }

    [Fact]
    public void Hair_swings_after_a_turn_and_comes_to_rest_where_it_was()
    {
        using var room = new DressingRoom();
        using var girl = room.Dress(DressingRoom.Look("F001", "Ha0004"))!;
        var character = girl.CharacterView!;
        var tail = character.Owner.Find("Ha0004_F001_TwinTails_TailHairL1")!;
        // The hair first needs time to settle, or the rest pose used for comparison would itself
        // be in motion.
        room.App.Seconds(2);
        var rest = tail.LocalRotation;

        character.Owner.LocalAngles = new Vector3(0, 60, 0);
        var widest = 0f;
        for (var i = 0; i < 60; i++)
        {
            room.App.Frames();
            // The widest angle over a second of frames is kept, because the swing may peak at any
            // of them and has passed by the end.
            widest = Math.Max(widest, tail.LocalRotation.AngleTo(rest));
        }
        Assert.InRange(widest, 12, 80);
        room.App.Seconds(3);
        Assert.InRange(tail.LocalRotation.AngleTo(rest), 0, 3);

        // A character that is moved elsewhere does not swing from the jump.
        character.Owner.LocalPosition = new Vector3(50, 0, 0);
        room.App.Frames(2);
        Assert.InRange(tail.LocalRotation.AngleTo(rest), 0, 5);
    }

    /// <summary>
    /// The jumps are 0.17, 0.17 and about 0.19 long, in different directions, so that the hair is
    /// overtaken from below, from behind and at a slant.
    /// </summary>
    [Theory]
    [InlineData(0, -0.17f, 0)]
    [InlineData(0, 0, 0.17f)]
    [InlineData(0.1f, 0.05f, -0.15f)]
    public void Hair_hangs_down_when_a_pose_jumps_further_than_its_bones_are_long(float x, float y, float z)
    {
        using var room = new DressingRoom();
        using var girl = room.Dress(DressingRoom.Look("F001", "Ha0004"))!;
        var character = girl.CharacterView!.Owner;
        var end = character.Find("Ha0004_F001_TwinTails_TailHairL3")!;
        room.App.Seconds(2);

        character.LocalPosition += new Vector3(x, y, z);
        for (var i = 0; i < 60; i++)
        {
            room.App.Frames();
            var along = Vector3.Normalize(end.Children[0].Position - end.Position);
            // A Y of -0.7 is about 45 degrees from straight down. It is checked in each frame, so
            // the hair may not even flip up for a moment.
            Assert.InRange(along.Y, -1, -0.7f);
        }
    }

    [Fact]
    public void A_face_smiles_as_far_as_its_mouth_can()
    {
        using var room = new DressingRoom();
        using var girl = room.Dress(DressingRoom.Look("F001", "FM0003"))!;
        var mouth = Renderer("FaceMouth");
        var eyes = Renderer("FaceEyes");
        var face = girl.CharacterView!.GetFaceExpressionChanger();
        // This curve runs straight from 0 to 1 and returns each weight as it is, so whatever
        // differs in the results comes from the face.
        var straight = new Curve(new CurveKey(0, 0, 1, 1), new CurveKey(1, 1, 1, 1));
        string[] names =
        [
            "eyeLookDown_L eyeLookDown_R eyeLookUp_L eyeLookUp_R eyeLookIn_L eyeLookIn_R eyeLookOut_L eyeLookOut_R eyeWide_L eyeWide_R",
            "eyeBlink_L eyeBlink_R jawOpen mouthSmile_L mouthSmile_R mouthFunnel mouthClose",
        ];
        var weights = names.SelectMany(line => line.Split(' ')).ToDictionary(name => name, _ => 1f);
        weights["jawOpen"] = 0.5f;

        face.SetExpressionBlendShapes(weights, straight, straight);
        // The mouth sets its own limits: jawOpen at 0.5 gives 32.5 instead of 50, and a full smile
        // gives 50 instead of 100. The eyes have no such limit on a blink and reach 100.
        Assert.Equal((100f, 32.5f, 50f), (Shape("form_cat"), Shape("jawOpen"), Shape("mouthSmile_L")));
        Assert.Equal(100f, eyes.GetBlendShape("FaceEyes.eyeBlink_L"));
        face.ResetExpressionBlendShapes();
        // A reset clears the expression only; form_cat belongs to the shape of this mouth and has
        // to stay at 100.
        Assert.Equal((100f, 0f, 0f), (Shape("form_cat"), Shape("jawOpen"), Shape("mouthSmile_L")));

        SkinnedRenderer Renderer(string slot) =>
            girl.CharacterView!.Owner.GetAllBelow<SkinnedRenderer>().First(renderer => renderer.Owner.Name.Contains(slot));
        float Shape(string name) => mouth.GetBlendShape("FaceMouth." + name);
    }

    [Fact]
    public void An_invalid_look_can_still_be_worn_and_keeps_an_overridden_skin_colour()
    {
        using var room = new DressingRoom();
        var look = DressingRoom.Look("F001", "");
        // The look now has two parts in the waist slot and one that is not clothing at all, so
        // code that keys parts by slot must cope with both.
        look.Add(look.Find(part => part.Slot == Slot.Waist)!);
        look.Add(
            new Part
            {
                Id = 1,
                Name = "GestureAnimation3",
                Slot = "AvatarEmote2",
            }
        );
        var skin = new SceneObject("Place").Add<SkinColor>();
        skin.IsOverrideSkinColor = true;
        using var context = room.App.Finish(room.Factory.CreateCharacterViewAsync(look, skin, default))!;

        Assert.True(context.IsCompatibleParts(look));
        context.UpdateCharacterView(look);
        // The look itself names a prepared skin colour. Updating with it must not undo the
        // override that was given when the character was made.
        Assert.True(Part.GetPartBySlot(Slot.Rearhead, context.Parts)!.HasCustomSkinColor);
    }

    [Fact]
    public void Lines_of_a_spring_table_that_cannot_be_read_are_left_out()
    {
        using var room = new DressingRoom();
        // Short has too few cells, Word has a letter where a number belongs and Ball has a name
        // alone. Only the Head line can be read, so one spring bone remains.
        var table = SpringTable.MergeCsvs([
            "[SpringBones]\n// a comment\nShort,Tip\nWord,Tip,x,1,0,0,0,0,0,0,0,0,\nHead,Neck,1,1,0,0,0,0,0,0,0,0\n[Colliders]\nBall",
        ]);
        using var girl = room.Dress(DressingRoom.Look("F001", ""))!;
        var springs = new SceneObject("Springs").Add<SpringManager>();
        table.Build(springs, girl.CharacterView!.GetTransform);
        Assert.Equal("Head", Assert.Single(springs.Bones).Bone.Name);
    }

    [Fact]
    public void Hair_hangs_down_at_once_for_a_photo_even_when_it_is_stiffened()
    {
        using var room = new DressingRoom();
        using var girl = room.Dress(DressingRoom.Look("F001", "Ha0004"))!;
        var springs = girl.CharacterView!.Owner.Require<SpringManager>();
        var tail = springs.Bones.First(bone => bone.Bone.Name.EndsWith("TailHairL1", StringComparison.Ordinal));
        var stiffness = tail.StiffnessForce;
        // The tilt takes the hair out of its hanging position, so it has to move to pass. Hair
        // that merely turned along by 30 degrees would have a Y near -0.87 and miss the limit of
        // -0.9.
        springs.Owner.LocalAngles = new Vector3(0, 0, 30);

        SpringBoneUtil.StiffenSpringBone(springs, out var backup);
        room.App.Finish(SpringBoneUtil.ForceCalmDownSpringBoneAsync(springs, default));
        // The backup is put back only after the hair has calmed down, and the last check makes
        // sure that the stiffness is exactly what it was.
        SpringBoneUtil.ResetSpringBone(springs, backup);
        Assert.InRange(Vector3.Normalize(tail.Bone.Children[0].Position - tail.Bone.Position).Y, -1.001f, -0.9f);
        Assert.Equal(stiffness, tail.StiffnessForce);
    }

    /// <summary>
    /// Reads the first material that has the property, among renderers whose names end with the
    /// given text. First throws if there is none, so a renamed mesh fails the test loudly.
    /// </summary>
    private static string ColorOf(CharacterViewLoadContext context, string mesh, string property) =>
        context
            .CharacterView!.Owner.GetAllBelow<Renderer>()
            .Where(renderer => renderer.Owner.Name.EndsWith(mesh, StringComparison.Ordinal))
            .SelectMany(renderer => renderer.Materials)
            .Where(material => material.Has(property))
            .Select(material => ColorUtil.ToHex(material.GetColor(property)))
            .First();
}
