/*
 * Drives one avatar on a TestStage through loading, failing, locking, emotes and uniforms, and
 * checks what stands on stage afterwards. Looks come from TestStage.LookOf, from Wearing, which
 * swaps in named items, or from LookWithNewTee, which adds an item the device doesn't know yet.
 * Failures are made by commands to the local servers, where "well" ends them, or by pointing the
 * bundle source at an address with nothing behind it. A reload may end with a substitute on stage,
 * and the real thing follows by itself, so many tests first finish the task and then wait for a
 * condition.
 */
using Engine;
using Tesmira.LocalServers;

namespace Tesmira.Features;

public sealed class AvatarModeratorTests
{
    [Fact]
    public void The_newest_look_wins_and_a_cancelled_load_leaves_no_objects_behind()
    {
        using var stage = new TestStage();
        var avatar = stage.Avatar;
        var first = avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.F001), default);
        // A few frames let the first load get under way, so that the second one has something to
        // interrupt.
        stage.App.Frames(3);
        stage.App.Finish(avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.M001), default));
        // The overtaken load must end as cancelled. If it ended normally, its caller would believe
        // that F001 is on stage.
        Assert.ThrowsAny<OperationCanceledException>(() => stage.App.Finish(first));
        stage.App.Frames(2);
        // One character means that the half-built F001 was removed, and that its end did not reset
        // the loading state or the look of M001.
        Assert.Equal((Original.M001, 1, false), (avatar.Original, TestStage.Characters, avatar.IsLoading.CurrentValue));
        Assert.True(avatar.Controller.Initialized.CurrentValue);

        var last = avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.F001), default);
        stage.App.Frames(3);
        // Release cancels a running load as well, and leaves the controller uninitialised.
        avatar.Release();
        Assert.ThrowsAny<OperationCanceledException>(() => stage.App.Finish(last));
        stage.App.Frames(2);
        Assert.Equal((0, false, false), (TestStage.Characters, avatar.IsLoading.CurrentValue, avatar.Controller.Initialized.CurrentValue));

        var orphan = avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.F001), default);
        stage.App.Frames(3);
        // Destroying the owner must cancel the load too, or the character would be finished with
        // nobody left to remove it.
        avatar.Owner.Destroy();
        Assert.ThrowsAny<OperationCanceledException>(() => stage.App.Finish(orphan));
        stage.App.Frames(2);
        Assert.Equal(0, TestStage.Characters);
    }

    [Fact]
    public void An_avatar_whose_look_cannot_be_fetched_appears_once_it_can()
    {
        using var stage = new TestStage();
        var avatar = stage.Avatar;
        var shown = 0;
        // Counts only the errors that would be shown to the user. Retries in the background may be
        // logged but must not bring up messages.
        stage.View.Get<ErrorHandler>().OnError.Where(static error => error.ShowType != ShowType.LogOnly).Subscribe(_ => shown++);
        stage.View.Servers.Command("fault avatar/get=500");
        // The task ends although the look could not be fetched, so a caller is not held up by the
        // retries.
        stage.App.Finish(avatar.ReloadAvatarDirectAsync("anna", default));
        stage.App.Seconds(12);
        Assert.Equal((0, null), (shown, avatar.CharacterView));

        stage.View.Servers.Command("well");
        // Nothing asks for the avatar again here, so only a retry that is still running can make
        // it appear.
        stage.App.Finish(App.Frame.Until(() => avatar.CharacterView is not null));
    }

    /// <summary>Guests come on stage when nobody there is loading any more.</summary>
    [Fact]
    public void A_background_that_cannot_be_loaded_does_not_delay_the_avatar()
    {
        using var stage = new TestStage();
        stage.Avatar.SetAvatarBackground(new MissingBackground());
        stage.Wear(Original.F001);
        stage.App.Finish(stage.Avatar.LockAsync(default)).Dispose();
    }

    [Fact]
    public void A_look_from_a_VRM_file_is_shown_by_its_items_until_the_file_has_loaded()
    {
        using var stage = new TestStage();
        var avatar = stage.Avatar;
        var servers = stage.View.Servers;
        var anna = servers.Get<Users>().FindOrMake("anna");
        servers.Command("vrm-look", anna);
        servers.Command("fault .vrm=500");
        stage.App.Finish(avatar.ReloadAvatarDirectAsync(anna.Id, default), 60);
        // IsType demands exactly this type, so a view built from the VRM file would not pass, even
        // if its class were derived from CharacterView.
        Assert.IsType<CharacterView>(avatar.CharacterView);

        servers.Command("well");
        stage.App.Finish(App.Frame.Until(() => avatar.CharacterView is HumanoidCharacterView), 60);
    }

    /// <summary>
    /// Ben's VRM character is on stage first. When Anna's file turns out to be unreadable, her
    /// items must replace him, and his character must not stay on under her name.
    /// </summary>
    [Fact]
    public void A_look_whose_VRM_file_cannot_be_read_is_shown_by_its_items()
    {
        using var stage = new TestStage();
        var servers = stage.View.Servers;
        var anna = servers.Get<Users>().FindOrMake("anna");
        var ben = servers.Get<Users>().FindOrMake("ben");
        servers.Command("vrm-look", anna);
        servers.Command("vrm-look", ben);
        // Anna comes where Ben has stood.
        stage.App.Finish(stage.Avatar.ReloadAvatarDirectAsync(ben.Id, default), 60);
        // A file that takes long is shown after the items.
        stage.App.Finish(App.Frame.Until(() => stage.Avatar.CharacterView is HumanoidCharacterView), 60);

        servers.Command("fault .vrm=page");
        stage.App.Finish(stage.Avatar.ReloadAvatarDirectAsync(anna.Id, default), 60);
        Assert.IsType<CharacterView>(stage.Avatar.CharacterView);
    }

    [Fact]
    public void Missing_clothes_are_loaded_later_even_if_the_look_is_applied_again_meanwhile()
    {
        using var stage = new TestStage();
        var loader = stage.Avatar.Owner.GetBelow<AvatarLoader>(inactiveToo: true)!;
        stage.App.Finish(loader.ReloadAvatarAsync(Wearing(stage, "To0001_F001"), forceReload: false, default)); // the plain clothes
        var look = Wearing(stage, "To0005_F001");
        var there = Engine.App.Bundles.Source!;
        // The bundle list stays loaded and only the address changes, so the items are known but
        // their files cannot be fetched. The record is copied, which keeps the old source in
        // "there" for later.
        Engine.App.Bundles.Source = there with { Address = new Uri(stage.View.Servers.Address + "nothing/") };
        stage.App.Finish(loader.ReloadAvatarAsync(look, forceReload: false, default), 60);
        var inPlainClothes = loader.CharacterView;
        Assert.NotNull(inPlainClothes);

        stage.App.Finish(loader.ReloadAvatarAsync(look, forceReload: false, default));
        // The same look again must neither rebuild the avatar nor stop the pending retry. The wait
        // below would run out if the second call had ended it.
        Assert.Same(inPlainClothes, loader.CharacterView);
        Engine.App.Bundles.Source = there;
        // A new view object is the sign that the avatar was rebuilt with the missing clothes.
        stage.App.Finish(App.Frame.Until(() => loader.CharacterView is { } dressed && dressed != inPlainClothes), 120);
        Assert.All(stage.App.TakeErrors(), static error => Assert.Contains("cannot be used", error));
    }

    [Fact]
    public void A_face_whose_files_are_missing_is_replaced_by_a_plain_one_until_they_load()
    {
        using var stage = new TestStage();
        var loader = stage.Avatar.Loader;
        stage.App.Finish(loader.ReloadAvatarAsync(Wearing(stage), forceReload: false, default), 60);
        var look = Wearing(stage, "FE0003_F001", "Eb0002_F001", "Ea0002_F001", "CC0001_F001", "DC0001_F001");
        var there = Engine.App.Bundles.Source!;
        Engine.App.Bundles.Source = there with { Address = new Uri(stage.View.Servers.Address + "nothing/") };
        stage.App.Finish(loader.ReloadAvatarAsync(look, forceReload: false, default), 60);
        Assert.NotNull(loader.CharacterView);
        // One error for each of the five items, so a missing file does not keep the others from
        // being tried.
        Assert.Equal(5, stage.App.TakeErrors().Count(static error => error.Contains("cannot be used")));
        // IsComplete tells a substitute from the wanted look: the view exists, but items are still
        // missing.
        Assert.False(loader.IsComplete);

        Engine.App.Bundles.Source = there;
        stage.App.Finish(App.Frame.Until(() => loader.CharacterView is not null && loader.IsComplete), 120);
        Assert.NotNull(stage.Avatar.Owner.Find(Part.GetPartBySlot(Slot.FaceEyes, look)!.Name));
    }

    [Fact]
    public void An_avatar_that_lacks_two_items_stays_visible_when_one_of_them_loads()
    {
        using var stage = new TestStage();
        var loader = stage.Avatar.Loader;
        var servers = stage.View.Servers;
        stage.App.Finish(loader.ReloadAvatarAsync(Wearing(stage), forceReload: false, default), 60);
        // The bundles now come through the local servers, so that a fault can be set for a single
        // file.
        Engine.App.Bundles.Source = Engine.App.Bundles.Source! with { Address = new Uri(servers.Address + "bundles/") };
        Lack("fe0003_bright");
        Lack("eb0002_bold");
        stage.App.Finish(loader.ReloadAvatarAsync(Wearing(stage, "FE0003_F001", "Eb0002_F001"), forceReload: false, default), 120);
        var plain = loader.CharacterView;
        Assert.NotNull(plain);

        servers.Command("well");
        // "well" has lifted both faults, so this one is set again. From here fe0003_bright can
        // load while eb0002_bold still fails.
        Lack("eb0002_bold");
        var wasGone = false;
        // Looks for a missing view while the frames run. A check at the end alone would miss an
        // avatar that vanished for a moment during the rebuild.
        using var watching = Engine.App.Frame.Watch(() => loader.CharacterView is null).Subscribe(isGone => wasGone |= isGone);
        stage.App.Finish(App.Frame.Until(() => loader.CharacterView is { } dressed && dressed != plain), 180);
        stage.App.TakeErrors();
        // The avatar was never gone, and it is still incomplete, because one of the two items is
        // lacking.
        Assert.False(wasGone || loader.IsComplete);

        // The fault names the bundle by its hash, so it strikes only requests for that one bundle.
        void Lack(string item) =>
            servers.Command($"fault {Engine.App.Bundles.List!.Bundles.First(bundle => bundle.Name == "avatar/f001/" + item).Hash}=500");
    }

    [Fact]
    public void An_avatar_can_wear_an_item_that_is_newer_than_the_catalogue()
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        var catalogue = stage.View.Get<PartsMasterService>();
        var remoteLook = LookWithNewTee(stage, out var tee);
        App.Time.Scale = 0; // however long the new catalogue takes
        stage.App.Finish(stage.Avatar.ReloadAvatarDirectAsync(remoteLook, default), 60);
        // The item was unknown to the catalogue before the load, so finding it here also proves
        // that the load has fetched a newer catalogue.
        Assert.NotNull(stage.Avatar.Owner.Find(catalogue.FindPartsSetById(tee)!.Parts[0].Name));
    }

    [Fact]
    public void New_items_are_put_on_even_when_their_catalogue_loads_late()
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        var catalogue = stage.View.Get<PartsMasterService>();
        var remoteLook = LookWithNewTee(stage, out var tee);
        // Only the next catalogue request fails. The avatar is then finished without the new top,
        // which a later catalogue has to bring.
        stage.View.Servers.Command("once avatar/master=500");
        stage.App.Finish(stage.Avatar.ReloadAvatarDirectAsync(remoteLook, default), 60);
        // The catalogue is asked first, because the name of the part to look for is known only
        // once the set is.
        stage.App.Finish(App.Frame.Until(() => catalogue.FindPartsSetById(tee) is { } set && stage.Avatar.Owner.Find(set.Parts[0].Name) != null), 60);
        stage.App.TakeErrors();
    }

    /// <summary>
    /// The held-back eyes bundle keeps the avatar in construction while the catalogue arrives after
    /// one failed request. The running load must go on to its end, and the new top is put on
    /// afterwards.
    /// </summary>
    [Fact]
    public void A_catalogue_that_loads_while_the_avatar_is_built_does_not_interrupt_it()
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        var catalogue = stage.View.Get<PartsMasterService>();
        var servers = stage.View.Servers;
        var eyes = catalogue.Master!.PartsSets.First(static set => set.CodeName.StartsWith("FE0003_F001"));
        var look = LookWithNewTee(stage, out var tee);
        // The new top is not in the catalogue yet, so its category is null here. Null differs from
        // the category of the eyes, and the top stays in the look.
        var others = look.PartsSets.Where(worn => catalogue.FindPartsSetById(worn.Id)?.CategoryEnum != eyes.CategoryEnum);
        var remoteLook = look with { PartsSets = [.. others, new() { Id = eyes.Id, Texture = "0001" }] };
        Engine.App.Bundles.Source = Engine.App.Bundles.Source! with { Address = new Uri(servers.Address + "bundles/") };
        servers.Command($"fault {Engine.App.Bundles.List!.Bundles.First(static bundle => bundle.Name == "avatar/f001/fe0003_bright").Hash}=late");
        servers.Command("once avatar/master=500");
        var loading = stage.Avatar.ReloadAvatarDirectAsync(remoteLook, default);
        stage.App.Finish(App.Frame.Until(() => catalogue.FindPartsSetById(tee) is not null), 60);
        stage.App.Frames(2);
        // Makes sure that the catalogue really came during the build. Were the load already over,
        // the test would prove nothing.
        Assert.False(loading.IsCompleted);
        servers.Command("well");
        stage.App.Finish(loading, 60);
        stage.App.Finish(App.Frame.Until(() => stage.Avatar.Owner.Find(catalogue.FindPartsSetById(tee)!.Parts[0].Name) != null), 60);
        stage.App.TakeErrors();
    }

    [Fact]
    public void The_catalogue_is_reloaded_only_once_for_a_deleted_item()
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        var catalogue = stage.View.Get<PartsMasterService>();
        var look = TestStage.LookOf(Original.F001);
        var remoteLook = look with { PartsSets = [.. look.PartsSets, new() { Id = 999999, Texture = "0001" }] };
        var published = 0;
        // Skips the first value, so that only catalogues published after it are counted.
        using var counting = catalogue.MasterSubject.Skip(1).Subscribe(_ => published++);
        App.Time.Scale = 0; // however long the catalogue takes
        for (var entry = 0; entry < 2; entry++)
        {
            catalogue.ResetDownloadSucceededTime(); // some minutes have passed
            stage.App.Finish(stage.Avatar.ReloadAvatarDirectAsync(remoteLook, default), 60);
        }
        // The first entry reloads the catalogue and still finds no item 999999. The second must
        // remember that and not reload, although the download time was reset.
        Assert.Equal(1, published);
    }

    [Fact]
    public void An_avatar_from_a_VRM_file_moves_aside_for_guests()
    {
        using var stage = new TestStage();
        var loader = stage.Avatar.Loader;
        var file = File.ReadAllBytes(Path.Combine(AppSetup.ContentFolder, "master/files/app_image/vrm/sample.vrm"));
        stage.App.Finish(loader.ReloadAvatarAsync([], new VrmAvatarInfo("anna", Original.F001, file), default));
        stage.App.Finish(stage.Avatar.Controller.Animation!.StartBaseAnimationAsync(3));
        // The step aside is made by the loader alone. The parts keep an offset of 0, so the shift
        // is not applied in both places.
        Assert.Equal((0.21f, 0f), (loader.Owner.LocalPosition.X, loader.AvatarParts.LocalPosition.X));
    }

    [Fact]
    public void A_locked_avatar_applies_only_the_latest_change_when_it_is_unlocked()
    {
        using var stage = new TestStage();
        var avatar = stage.Avatar;
        var source = new TestSource();
        var loading = avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.F001), default);
        // The lock is asked for during a load and is granted only when that load has ended, so its
        // holder never gets a half-built avatar.
        var locking = avatar.LockAsync(default);
        Assert.False(locking.IsCompleted);
        stage.App.Finish(loading);
        var holder = stage.App.Finish(locking);
        avatar.SetSource(source);

        source.Rotation.Value = 10;
        source.Rotation.Value = 20;
        source.Looks.OnNext(new UserAvatarOrParts(TestStage.LookOf(Original.F001)));
        source.Looks.OnNext(new UserAvatarOrParts(TestStage.LookOf(Original.M001)));
        stage.App.Seconds(0.2f);
        // While the lock is held, neither the rotation nor the looks get through, and no load
        // begins.
        Assert.Equal((0f, false), (avatar.Controller.RootRotY, avatar.IsLoading.CurrentValue));

        var loads = 0;
        avatar.IsLoading.Where(isLoading => isLoading).Subscribe(_ => loads++);
        holder.Dispose();
        // Disposing the holder twice must have no further effect, such as a second load, which the
        // count below would show.
        holder.Dispose();
        // No frame has run since the unlocking, so the latest rotation is applied within Dispose.
        Assert.Equal(20, avatar.Controller.RootRotY);
        stage.App.Finish(avatar.WaitLoadAsync(default));
        // One load and M001: the F001 look that waited before it was dropped, not loaded and then
        // replaced.
        Assert.Equal((Original.M001, 1, 20f), (avatar.Original, loads, avatar.Controller.RootRotY));
    }

    [Fact]
    public void An_idle_avatar_allocates_nothing()
    {
        using var stage = new TestStage();
        var source = new TestSource();
        // The face moves even when the avatar is idle, so its motion is fed in too and counts
        // towards the allocations.
        new SceneObject("Face").Add<IdleFace>().Motion.Subscribe(source.Face.OnNext);
        stage.Avatar.SetSource(source);
        stage.App.Finish(stage.Avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.F001), default));
        // Lets the work that happens once after loading pass, so that only the steady state is
        // measured.
        stage.App.Seconds(3);

        Assert.Equal(0, Allocations.Of(() => stage.App.Frames(30)));
    }

    [Fact]
    public void An_emote_plays_unless_the_avatar_is_hidden_or_its_feature_refuses()
    {
        using var stage = new TestStage();
        var avatar = stage.Avatar;
        var source = new TestSource();
        var veto = new Veto();
        stage.Wear(Original.F001);
        avatar.SetSource(source);
        avatar.SetEmoteHandler(veto);
        var clap = stage.EmoteOf(1070);
        var gesture = clap.AvatarEmoteContainer.GestureEmoteAnimationParameters[0].Animation;
        // The case in which the emote plays comes last, since a gesture still playing would spoil
        // the check of a case after it.
        foreach (var (isVisible, isAllowed) in new[] { (false, true), (true, false), (true, true) })
        {
            avatar.SetVisibility(isVisible);
            veto.Allows = isAllowed;
            source.Emotes.OnNext(clap);
            stage.App.Frames(3);
            Assert.Equal(isVisible && isAllowed, avatar.Controller.Animation!.IsPlayingAnimation(gesture));
        }
    }

    [Fact]
    public void A_guests_emote_waits_a_moment_and_not_after_they_have_left()
    {
        using var stage = new TestStage();
        var source = new TestSource();
        stage.Wear(Original.F001);
        stage.Avatar.EmoteDelay = 0.2f;
        stage.Avatar.SetSource(source);
        var clap = stage.EmoteOf(1070);
        var animation = stage.Avatar.Controller.Animation!;

        source.Emotes.OnNext(clap);
        // The tuple is evaluated from left to right, so the times add up: at 0.1 s the delay of
        // 0.2 s is not over, at 0.3 s it is.
        Assert.Equal((false, true), (IsPlayingAfter(0.1f), IsPlayingAfter(0.2f)));
        // Stops the first clap, or the check at the end would see that one still playing.
        animation.EndPlayingGestureEmoteAnimations();
        source.Emotes.OnNext(clap);
        stage.Avatar.SetSource(null);
        // 0.3 s is longer than the delay, so an emote that still waited after the source was
        // removed would have begun by now.
        Assert.False(IsPlayingAfter(0.3f));

        bool IsPlayingAfter(float seconds)
        {
            stage.App.Seconds(seconds);
            return animation.IsPlayingAnimation(clap.AvatarEmoteContainer.GestureEmoteAnimationParameters[0].Animation);
        }
    }

    /// <summary>Waving with both hands, a cheer and a shrug.</summary>
    [Theory]
    [InlineData(6)]
    [InlineData(8)]
    [InlineData(10)]
    public void Beside_others_an_avatar_keeps_its_hands_to_itself(int gesture)
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        var alone = WidestHand(stage, gesture);
        stage.Avatar.Controller.OwnSpace = new OwnSpace(0.21f, 0.21f);
        var besideOthers = WidestHand(stage, gesture);
        stage.Avatar.Controller.OwnSpace = OwnSpace.Free;

        // Shows that the gesture reaches far enough by itself. Otherwise the limit below would
        // hold without any restraint.
        Assert.True(alone > 0.25f, $"alone: {alone} m");
        // The hands may pass the space of 0.21 m by 1.5 cm at most.
        Assert.True(besideOthers < 0.225f, $"beside others: {besideOthers} m");
        // After the space is freed the gesture must be as wide as at first, so the limit leaves no
        // trace.
        Assert.Equal(alone, WidestHand(stage, gesture), 0.01f);
    }

    [Fact]
    public void An_expression_shows_at_once_and_passes()
    {
        using var stage = new TestStage();
        var face = new SceneObject("Face").Add<IdleFace>();
        stage.App.Frames(1);
        face.Show(FaceExpression.Kissing);
        stage.App.Seconds(0.5f);
        var shown = face.Motion.CurrentValue.Dictionary!;
        // The smile must be low while the kiss shows, so the expression is not just laid over the
        // idle face.
        Assert.True(shown["mouthFunnel"] > 0.9f && shown["eyeBlink_L"] > 0.9f && shown["mouthSmile_L"] < 0.1f);
        stage.App.Seconds(3);
        Assert.Equal(0, face.Motion.CurrentValue.Dictionary!["mouthFunnel"], 0.01f);
    }

    [Fact]
    public void A_uniform_replaces_what_it_covers_and_only_on_its_own_body()
    {
        using var stage = new TestStage();
        var catalogue = stage.View.Get<PartsMasterService>();
        var dress = stage.App.Finish(catalogue.WaitLoadMasterAsync(default)).PartsSets.First(set => set.CodeName.StartsWith("SC0001_F001"));
        var remoteLook = catalogue.GetPartList(TestStage.LookOf(Original.F001));
        var otherLook = catalogue.GetPartList(TestStage.LookOf(Original.M001));
        // The set with id -1 does not exist and has to be passed over without spoiling the dress
        // beside it.
        stage.Avatar.RegisterAdditionalPartsSets(Original.F001, [new(dress.Id, "0002"), new(-1, "0001")]);

        var merged = stage.Avatar.GetMergedParts(remoteLook);
        // Exactly one part may fill the trunk: the dress in the registered texture 0002, and none
        // of what the look had there.
        Assert.Equal([(dress.Id, "0002")], merged.Where(part => part.Slot == Slot.Trunk).Select(part => (part.PartsSetId, part.Texture)));
        // The dress doesn't cover the hair, so these parts must be the very objects of the look.
        Assert.All([Slot.Hair, Slot.Rearhead], slot => Assert.Same(Part.GetPartBySlot(slot, remoteLook), Part.GetPartBySlot(slot, merged)));
        // The uniform was registered for F001 only, so a look for M001 comes back as the same
        // list.
        Assert.Same(otherLook, stage.Avatar.GetMergedParts(otherLook));
        stage.Wear(Original.F001);
        // The registered sets also take effect in an ordinary load, not only when GetMergedParts
        // is called.
        Assert.NotNull(stage.Avatar.Owner.Find(Part.GetPartBySlot(Slot.Trunk, dress.Parts)!.Name));
    }

    /// <summary>How far a raised fingertip gets from the middle of the chest during a gesture.</summary>
    private static float WidestHand(TestStage stage, int gesture)
    {
        var animation = stage.App.Finish(MyResources.LoadGestureAnimationAsync(gesture, MyResources.FixedUnLoader, default));
        var body = stage.Avatar.CharacterView!.Animator;
        stage.Avatar.Controller.Animation!.StartGestureEmoteAnimation(animation);
        var widest = 0f;
        // Takes ten samples 0.15 s apart, so the first 1.5 s of the gesture count.
        for (var i = 0; i < 10; i++)
        {
            stage.App.Seconds(0.15f);
            var left = body.Bone(HumanBone.LeftUpperArm)!.Position;
            var right = body.Bone(HumanBone.RightUpperArm)!.Position;
            // A tip counts only from 0.2 m below the left shoulder upwards, which leaves out
            // hanging hands. The dot product keeps just the sideways part: with the shoulders at
            // -0.15 and 0.15 m, a tip at 0.3 m gives 0.3, however far forward it is. If no tip is
            // raised, the result is 0.
            foreach (var finger in new[] { HumanBone.LeftMiddleDistal, HumanBone.RightMiddleDistal })
                if (body.Bone(finger)!.Position is var tip && tip.Y > left.Y - 0.2f)
                    widest = Math.Max(widest, MathF.Abs(Vector3.Dot(tip - (left + right) / 2, body.Owner.Right)));
        }
        // Lets the gesture run out, so that the next measurement starts from rest.
        stage.App.Seconds(2);
        return widest;
    }

    /// <summary>A look with a top that was published after this device had read the catalogue.</summary>
    private static UserAvatar LookWithNewTee(TestStage stage, out int tee)
    {
        // The device must have read the catalogue before this is called, as the look's own items
        // are looked up in it below. The new top is created on the servers only, so its id is
        // unknown to the device until the catalogue is fetched again.
        var servers = stage.View.Servers;
        var creator = servers.Get<Users>().FindOrMake("anna");
        tee = (int)servers.Get<LocalServers.CreatorItems>().Create(creator, 5400, static item => item.ClosetColors.Add("#FF0000")).Id;
        var look = TestStage.LookOf(Original.F001);
        var catalogue = stage.View.Get<PartsMasterService>();
        // Takes off the top that the look has, since the new one fills the same category.
        var others = look.PartsSets.Where(worn => catalogue.FindPartsSetById(worn.Id)!.CategoryEnum != PartsSetCategory.Tops);
        return look with { PartsSets = [.. others, new() { Id = tee, Texture = "0001" }] };
    }

    private static IReadOnlyList<Part> Wearing(TestStage stage, params string[] codeNames)
    {
        var catalogue = stage.View.Get<PartsMasterService>();
        var all = stage.App.Finish(catalogue.WaitLoadMasterAsync(default)).PartsSets;
        // Takes the first set whose code name begins with the given text, and throws if there is
        // none.
        var items = Array.ConvertAll(codeNames, name => all.First(set => set.CodeName.StartsWith(name)));
        var look = TestStage.LookOf(Original.F001);
        // Keeps what is worn in other categories than the new items. Without code names the
        // condition holds for everything, so Wearing(stage) gives the plain look of F001.
        var others = look.PartsSets.Where(worn => items.All(item => item.CategoryEnum != catalogue.FindPartsSetById(worn.Id)!.CategoryEnum));
        return catalogue.GetPartList(
            look with
            {
                PartsSets = [.. others, .. items.Select(item => new UserAvatarPartsSet { Id = item.Id, Texture = "0001" })],
            }
        );
    }

    /// <summary>
    /// Stands for a feature that may forbid emotes. It answers with the current value of Allows, so
    /// a test can change its mind between two emotes.
    /// </summary>
    private sealed class Veto : IAvatarEmoteHandler
    {
        public bool Allows { get; set; }

        public bool CanPlayAvatarEmote(PlayAvatarEmoteParameter playParameter) => Allows;
    }

    private sealed class MissingBackground : IAvatarBackground
    {
        /// <summary>
        /// Ends only by cancellation. An avatar that counted its background as part of its own
        /// loading would never finish, and a lock on it would never be granted.
        /// </summary>
        public Task ReloadAsync(AvatarType avatarType, IEnumerable<Part> parts, CancellationToken cancellationToken) =>
            Task.Delay(Timeout.Infinite, cancellationToken);
    }
}
