/*
 * Exercises the GiftManager of a live: queue and limits, worn gifts, guests, viewers, stands, and
 * moves between stage, rooms and worlds. Each test begins with Start, which fills _view, _manager
 * and _master, on which the helpers rely. Spawn sends a gift and returns at once, Show also waits
 * until it is there, and Give has the owner choose its wearer. GoOnAir, WatchOwner, Invite and
 * Arrive decide who takes part, and the test then lets frames or seconds pass before it looks at
 * the scene.
 */
using Engine;

namespace Tesmira.Features;

/// <summary>The owner's stage with the real gifts.</summary>
public sealed class GiftManagerTests
{
    private const int Cake = 1;
    private const int Star = 3;
    private const int Duck = 7;
    private const int Bear = 8;
    private const int LuckyBox = 11;
    private const int Sunflower = 12;
    private const int WaterDrop = 13;
    private const int FlowerStand = 15;
    private const int Scroll = 16;
    private const int Question = 20;
    private const int Crown = 42;
    private const int Wreath = 250;
    private const int FireworkShow = 764;

    private TestView _view = null!;
    private GiftManager _manager = null!;
    private List<MGift> _master = [];
    /// <summary>
    /// Raised before each use, so the first gift sent has entity id 1. Several tests rely on this
    /// when they compare ids.
    /// </summary>
    private int _lastEntityId;

    /// <summary>
    /// The user's own avatar has index 0, the owner whom a viewer watches index 1, and guests
    /// follow from index 2.
    /// </summary>
    private AvatarModerator Avatar => _manager.DefaultAvatars[0];
    /// <summary>
    /// A query and not a list: each use asks the manager anew, so it can serve as a condition that
    /// is checked in every frame.
    /// </summary>
    private IEnumerable<int> OnStage => _manager.GetAllGiftControllers().Select(gift => gift.SyncData.EntityId);
    private IEnumerable<string> Reports => _view.Host.Received.Where(heard => heard.Contains("gift_load_error"));

    [Theory]
    [InlineData(Original.F001)]
    [InlineData(Original.M001)]
    public void Every_gift_is_shown_and_leaves_no_objects_behind(Original body)
    {
        using var view = Start();
        Wear(Avatar, body);
        // Counted after the body is worn and before the first gift, so that an equal count at the
        // end proves that the gifts took their objects along.
        var objects = _manager.Owner.Parent!.SelfAndBelow().Count();
        foreach (var kind in _master)
        {
            var gift = Show(kind.Id);
            _view.App.Frames(3);
            Assert.True(gift.Owner.ActiveInScene, kind.Name.Ja);
            gift.SetLifeTimeExpired();
        }
        _view.App.Seconds(3);
        Assert.Equal(objects, _manager.Owner.Parent!.SelfAndBelow().Count());
        Assert.False(Avatar.Controller.Animation!.IsPlayingAnimation(_manager.GiftMotions[25]));
        Assert.Empty(Reports);
    }

    [Fact]
    public void Many_gifts_are_queued_and_never_exceed_the_stages_limit()
    {
        using var view = Start();
        // With 40 places and a life of one second, the gifts have to pass in several waves.
        _manager.Init([Kind(Star) with { MobileMaxExists = 40, MobileExpireSecond = 1 }]);
        var came = new List<int>();
        var max = 0;
        // The first star takes id 1 and is on stage before the others are sent, which therefore
        // get the ids 2 to 121.
        Show(Star);
        var all = Task.WhenAll(
            Enumerable
                .Range(0, 120)
                .Select(async _ =>
                {
                    // The id is noted when the gift arrives, so the list shows the order of
                    // arrival, and the stage is counted at that same moment.
                    came.Add((await Spawn(Star))!.SyncData.EntityId);
                    max = Math.Max(max, OnStage.Count());
                })
        );
        _view.App.Finish(all, withinSeconds: 120);
        Assert.Equal(Enumerable.Range(2, 120), came);
        Assert.Equal(40, max);
    }

    [Fact]
    public void A_full_stage_removes_its_oldest_gifts_only_while_the_queue_is_too_long()
    {
        using var view = Start();
        // Ten stars are sent for three places and a queue of five. With 1, 2 and 3 on stage seven
        // wait, which is two too many, so 1 and 2 go and 4 and 5 come. Five then wait, the limit
        // is kept, and 3, 4 and 5 stay.
        _manager.Init([Kind(Star) with { MobileMaxExists = 3, MobileQueueLength = 5 }]);
        Show(Star);
        for (var i = 0; i < 9; i++)
            Spawn(Star);
        _view.App.Seconds(15);
        Assert.Equal([3, 4, 5], OnStage);
    }

    [Fact]
    public void A_gift_without_a_template_is_reported_and_blocks_no_other_gift()
    {
        using var view = Start();
        // Init returns the id of a kind that has no template, here 999, whereas 0 stands for none.
        Assert.Equal(999, _manager.Init([Kind(Star), Kind(Star) with { Id = 999 }]));
        var missing = Spawn(999);
        Show(Star);
        _view.App.Seconds(3);
        // The task may end cancelled or with null. What matters is that it ends, that the star
        // behind it in the queue came, and that the problem was reported once.
        Assert.True(missing.IsCanceled || missing is { IsCompletedSuccessfully: true, Result: null });
        Assert.Single(Reports);
    }

    [Fact]
    public void Initialising_again_clears_the_stage_and_cancels_queued_gifts()
    {
        using var view = Start();
        var shown = Show(19);
        var waiting = Spawn(19);
        _manager.Init(_master);
        _view.App.Frames();
        // The local variable is not reassigned, so the comparison holds only because a destroyed
        // component equals null.
        Assert.True(shown == null);
        Assert.True(waiting.IsCanceled);
    }

    [Fact]
    public void Worn_gifts_outlast_a_change_of_body_and_a_pause()
    {
        using var view = Start();
        GoOnAir();
        var crown = Show(Crown);
        // The second mounted object of this gift is the pair of wings. Both it and the crown hang
        // on the body, so they have to move to a new one.
        var wings = Show(24).Owner.Require<MountGift>().GetMountObjects()[1].Piece;
        var star = Show(Star);
        Wear(Avatar, Original.M001);
        AssertWorn();

        _manager.SetPauseState(true);
        // Sent during the pause, so it must wait and arrive only when the pause is over.
        var late = Spawn(Star);
        _view.App.Seconds(3);
        Assert.False(crown.Owner.ActiveInScene || wings.ActiveInScene || star.Owner.ActiveInScene || late.IsCompleted);
        _manager.SetPauseState(false);
        _view.App.Finish(late);
        AssertWorn();
        Assert.True(star.Owner.ActiveInScene);

        // It is not enough that the pieces are active: they must be below the present character
        // view, which the change of body has replaced.
        void AssertWorn() =>
            Assert.All([crown.Owner, wings], piece => Assert.True(piece.ActiveInScene && piece.IsBelow(Avatar.CharacterView!.Transform)));
    }

    [Fact]
    public void Viewers_see_worn_gifts_outlast_a_change_of_body()
    {
        using var view = Start();
        // This has to come before the gifts, because WatchOwner initialises the manager again and
        // that clears the stage.
        var owner = WatchOwner();
        var crown = Show(Crown).Owner;
        var wings = Show(24).Owner.Require<MountGift>().GetMountObjects()[1].Piece;

        Wear(owner, Original.M001);
        Assert.All([crown, wings], piece => Assert.True(piece != null && piece.IsBelow(owner.CharacterView!.Transform)));
    }

    [Fact]
    public void A_crown_replaces_the_own_hat_except_in_photos_and_the_closet()
    {
        using var view = Start();
        GoOnAir();
        Assert.True(WearsHat());
        var crown = Show(Crown);
        Assert.False(WearsHat());
        // EscapeGift and RestoreGift enclose a photo. In between the own hat must be back,
        // although the crown's life goes on.
        _manager.EscapeGift();
        Assert.True(WearsHat());
        _manager.RestoreGift();
        Assert.False(WearsHat());
        var closet = _view.Get<LiveClosetStatus>();
        closet.IsOpen.Value = true;
        Assert.True(WearsHat());
        closet.IsOpen.Value = false;
        Assert.False(WearsHat());
        crown.SetLifeTimeExpired();
        _view.App.Seconds(3);
        Assert.True(WearsHat());

        // Party games give the same crown to their winner, as a prop.
        var prop = _manager.GiftAssets[Crown]!.Create(Avatar.Owner.FindDeep("ACC_CenterEye"));
        _view.App.Frames();
        Assert.False(WearsHat());
        // DestroyNow works without waiting for the next frame, and the hat has to be back just as
        // quickly.
        prop.DestroyNow();
        Assert.True(WearsHat());

        // The hat is the one slot part whose name starts with "AH". It has to be found while
        // hidden too, or Single would throw instead of giving false.
        bool WearsHat() =>
            Avatar.Owner.GetAllBelow<SlotPartView>(inactiveToo: true).Single(part => part.Owner.Name.StartsWith("AH")).Owner.ActiveInScene;
    }

    [Fact]
    public void The_hat_that_came_last_is_seen_after_a_photo_too()
    {
        using var view = Start();
        GoOnAir();
        // So its kind is known before the crown's.
        Show(Wreath).SetLifeTimeExpired();
        _view.App.Seconds(3);
        var crown = Show(Crown);
        _view.App.Seconds(1);
        var wreath = Show(Wreath);
        AssertSeen();
        // Restoring must follow the order of arrival. Here the wreath's kind was known first but
        // its present gift came last, so an order by kind would show the crown.
        _manager.EscapeGift();
        _manager.RestoreGift();
        AssertSeen();

        void AssertSeen() => Assert.Equal((false, true), (crown.Owner.Children[0].ActiveInScene, wreath.Owner.Children[0].ActiveInScene));
    }

    [Fact]
    public void Gifts_of_user_12_are_not_counted_for_user_1()
    {
        using var view = Start();
        GoOnAir();
        // One id is the beginning of the other. A count that compared only beginnings would take
        // the crown of user-12 for one of user-1 and hold back the second.
        foreach (var id in (string[])["user-12", "user-1"])
        {
            var slot = Invite(id);
            Assert.True(Give(Crown, id).Owner.IsBelow(slot.Owner));
        }
    }

    [Fact]
    public void A_second_crown_replaces_the_first_even_when_the_owner_chooses_its_wearer()
    {
        using var view = Start();
        GoOnAir();
        // Now the owner chooses the wearer, so the crown goes through the list of gifts to equip
        // instead of being put on directly.
        _view.Get<LiveService>().CollabAvailable.Value = true;
        for (var i = 0; i < 2; i++)
        {
            Give(Crown, Avatar.Controller.PumloId);
            _view.App.Seconds(3);
        }
        // Only the second crown is left, which has entity id 2.
        Assert.Equal([2], OnStage);
    }

    [Fact]
    public void A_server_that_fails_at_the_list_of_gifts_does_not_hold_up_those_of_the_gacha()
    {
        using var view = Start();
        // The fault hits one request. The call has to end with null, since whoever waits for the
        // list would be held up by an endless attempt or an exception.
        view.Servers.Command("once gift/master=500");
        Assert.Null(view.App.Finish(_manager.GetGiftMasterAsync(1, default)));
    }

    [Fact]
    public void A_gacha_reveal_that_is_cut_off_by_leaving_a_room_does_not_restart()
    {
        using var view = Start();
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        var reveals = Engine.App.Scene.Get<DrawReveals>()!;
        // The delay of -1 ends only by cancellation, so the reveal is certainly still running when
        // the room is left.
        reveals.ShowGachaResultAsync(1, static (_, cancel) => Task.Delay(-1, cancel)).Forget();
        _view.App.Finish(Engine.App.Frame.Until(() => OnStage.Any()));
        _manager.SetDisabledWorldMode();
        // Long enough for a restarted reveal to bring its gift back to the stage.
        _view.App.Seconds(5);
        Assert.Empty(OnStage);
    }

    [Fact]
    public void A_gift_that_moves_to_a_world_with_its_owner_keeps_its_prize_and_its_bloom()
    {
        using var view = Start();
        Show(Sunflower);
        // It takes three drops to make the sunflower bloom, and this state has to survive the
        // moves.
        for (var drops = 0; drops < 3; drops++)
            Show(WaterDrop);
        Show(LuckyBox);
        _view.App.Seconds(3);
        var before = Pieces();
        Assert.Contains("Bloom", before);
        // Eight moves alternate between room and world. Since the prize is a matter of chance, one
        // move could keep it by luck.
        for (var moves = 0; moves < 8; moves++)
        {
            _manager.SetEnabledWorldMode(enabledRoomMode: moves % 2 == 0);
            _view.App.Seconds(5);
            Assert.Equal(before, Pieces());
            _manager.SetDisabledWorldMode();
            _view.App.Seconds(5);
        }

        // The "or" parts belong to the name's pattern, so Active is required for each of the
        // names. The names are sorted, which makes the comparison independent of the gifts' order.
        List<string> Pieces() =>
            [
                .. _manager
                    .GetAllGiftControllers()
                    .Where(static gift => gift.Status.Gift.Id is Sunflower or LuckyBox)
                    .SelectMany(static gift => gift.Owner.Children)
                    .Where(static piece => piece.Active && piece.Name is "Sprout" or "Bloom" or "Duck" or "Crown" or "Gem")
                    .Select(static piece => piece.Name)
                    .Order(),
            ];
    }

    [Theory]
    [InlineData(Duck)]
    [InlineData(Bear)]
    public void What_lies_beside_the_owner_is_there_at_once_on_each_stage(int kind)
    {
        using var view = Start();
        var before = Show(kind);
        _view.App.Seconds(5);
        var place = before.Owner.Position;
        // Viewers get it, and change the stage a little later.
        var sent = before.Owner.LocalPosition.Y;
        _manager.SetEnabledWorldMode(enabledRoomMode: false);
        _view.App.Seconds(5);
        if (kind == Duck)
            Assert.Equal(sent, before.Owner.LocalPosition.Y, 0.15f);
        _manager.SetDisabledWorldMode();
        _view.App.Finish(Engine.App.Frame.Until(() => OnStage.Any()));
        // After a single frame the gift must be at its old height, which leaves no time for it to
        // fall into place.
        _view.App.Frames(1);
        Assert.Equal(place.Y, _manager.GetAllGiftControllers().Single().Owner.Position.Y, 0.1f);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(Duck)]
    [InlineData(16)]
    [InlineData(19)]
    public void In_a_world_a_gift_stays_where_it_is_beside_an_owner_who_swings(int kind)
    {
        using var view = Start();
        _manager.SetEnabledWorldMode(enabledRoomMode: false);
        var gift = Show(kind);
        _view.App.Seconds(3);
        var before = Distance();
        for (var i = 0; i < 30; i++)
        {
            // The owner moves by about 0.087 in each frame, 30 times. The tolerance of 0.12 allows
            // for a gift that is one frame behind, but not for one that stays back.
            Avatar.Owner.Position += 0.05f * Vector3.One;
            _view.App.Frames(1);
            Assert.Equal(before, Distance(), 0.12f);
        }

        float Distance() => Vector3.Distance(gift.Owner.Position, Avatar.Owner.Position);
    }

    [Fact]
    public void On_the_stage_what_fell_on_the_owner_and_its_cloud_go_along_when_they_make_room()
    {
        using var view = Start();
        var gift = Show(Star);
        _view.App.Finish(Engine.App.Frame.Until(HasCloud));
        _view.App.Seconds(1);
        // The cloud is recognised as the one child beside the owner that has no GiftController.
        var cloud = _manager.BesideOwner.Owner.Children.Single(static thing => thing.Get<GiftController>() == null);
        // Offsets from the avatar, and not places, are compared, because star and cloud must
        // travel along with it.
        var before = (gift.Owner.Position.X - Avatar.Owner.Position.X, cloud.Position.X - Avatar.Owner.Position.X);
        Avatar.Owner.MoveTo(new Vector3(0.21f, 0, 0), 0.5f);
        // The move takes half a second and the loop a whole one, so it covers the way as well as
        // the rest after it.
        for (var i = 0; i < 10; i++)
        {
            _view.App.Seconds(0.1f);
            Assert.Equal(before.Item1, gift.Owner.Position.X - Avatar.Owner.Position.X, 0.02f);
            Assert.Equal(before.Item2, cloud.Position.X - Avatar.Owner.Position.X, 0.02f);
        }
        Assert.Equal(0.21f, Avatar.Owner.LocalPosition.X, 0.001f);
    }

    [Fact]
    public void What_fell_on_a_games_own_avatar_lies_before_the_stages_after_the_game()
    {
        using var view = Start();
        GoOnAir();
        var game = _view.Get<MultiGameAvatarService>();
        // The game gets an avatar for the user themselves. It takes the stage avatar's part as the
        // one on whom gifts fall.
        game.UpdateStatus([new CollabUser { PumloId = Avatar.Controller.PumloId }]);
        var player = game.Avatars.CurrentValue[0];
        player.SetPosition(-0.2f, 0, 1.5f);
        _view.App.Finish(Engine.App.Frame.Until(() => player.IsReady.CurrentValue), withinSeconds: 60);
        var gift = Show(Star);
        _view.App.Seconds(2);
        // Once the game is over, the star must have the same offset from the stage avatar, though
        // that stands elsewhere.
        var before = gift.Owner.Position - player.Owner.Position;
        game.Clear();
        Avatar.Owner.LocalPosition = new(0.21f, 0, 0);
        _view.App.Seconds(0.5f);
        Assert.Equal(before, gift.Owner.Position - Avatar.Owner.Position, static (one, other) => Vector3.Distance(one, other) < 0.02f);
    }

    [Theory]
    [InlineData(Cake)]
    [InlineData(LuckyBox)]
    [InlineData(Sunflower)]
    public void On_the_stage_large_gifts_and_their_cloud_stay_in_the_picture_while_the_owner_makes_room(int kind)
    {
        using var view = Start();
        var gift = Show(kind);
        _view.App.Finish(Engine.App.Frame.Until(() => FindCloud() != null));
        _view.App.Seconds(4);
        // Unlike a star that fell on the owner, these gifts and their cloud keep their own X while
        // the owner steps aside by 0.21.
        var place = gift.Owner.Position.X;
        var cloud = FindCloud()!;
        Avatar.Owner.MoveTo(new Vector3(0.21f, 0, 0), 0.5f);
        for (var i = 0; i < 10; i++)
        {
            _view.App.Seconds(0.1f);
            Assert.Equal(place, gift.Owner.Position.X, 0.01f);
            Assert.Equal(place, cloud.Position.X, 0.01f);
        }

        // Null until the cloud has been created, which the wait above makes use of.
        SceneObject? FindCloud() => _manager.Owner.Parent!.Find("TableCloud(Clone)");
    }

    [Fact]
    public void Comments_end_below_the_gifts_once_there_was_time_to_read_them()
    {
        using var view = Start();
        var head = Avatar.CharacterView.GetTransform(Bone.Head);
        Engine.App.Scene.Get<CameraZoomer>()!.ResetZoom(CameraPosition.LiveDefault, Avatar.Original, Avatar.Owner, head);
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        canvas.ReferenceSize = new Vector2(375, 667);
        var template = Engine.App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/Chat")!;
        var chat = _view.Get<Container>().Instantiate(template, canvas.Owner).Require<ChatUiToolKitLayerView>();
        var lines = chat.Owner.Find("Comments")!.Rect;
        _view.App.Frames(3);
        // The comments' upper edge without gifts, as the measure for how far the gifts push it
        // down.
        var usual = lines.OnScreen().Max.Y;
        foreach (var kind in (int[])[Cake, LuckyBox, Sunflower])
            Show(kind);
        _view.App.Seconds(4);
        var gifts = Engine.App.Scene.Get<GiftTable>()!.LowerEdge!.Value;
        Assert.True(gifts < usual);
        // The comments end below the gifts, with 1 as tolerance, but must keep some height and not
        // vanish.
        Assert.InRange(lines.OnScreen().Max.Y, lines.OnScreen().Y + 1, gifts + 1);

        // A long comment comes first and a short one after it, so that both need room and time to
        // be read.
        foreach (var count in (int[])[5, 1])
        {
            var text = string.Join(' ', Enumerable.Repeat("What a beautiful cake that is!", count));
            chat.AddComment(
                new ChatReceiveData
                {
                    ContentType = ChatContentType.Viewer,
                    CommentId = $"{count}",
                    Content = text,
                }
            );
        }
        _view.App.Seconds(5);
        // After five seconds the comments may still reach over the gifts, since they are being
        // read. After nine they must have drawn back.
        Assert.True(lines.OnScreen().Max.Y > gifts + 1);
        _view.App.Seconds(4);
        // The gifts may have come to rest elsewhere meanwhile.
        gifts = Engine.App.Scene.Get<GiftTable>()!.LowerEdge!.Value;
        Assert.InRange(lines.OnScreen().Max.Y, 0, gifts + 1);

        var story = string.Join(' ', Enumerable.Repeat("Once upon a time there was a cake.", 12));
        chat.AddComment(new ChatReceiveData { ContentType = ChatContentType.Viewer, Content = story });
        _view.App.Seconds(1);
        // A tap opens the long comment as a whole. It stays open, even when another one arrives,
        // until the second tap closes it.
        _view.App.Tap("Bubble");
        _view.App.Seconds(1);
        var whole = lines.OnScreen().Max.Y;
        Assert.True(whole > gifts + 1);
        chat.AddComment(new ChatReceiveData { ContentType = ChatContentType.Viewer, Content = "Nice!" });
        _view.App.Seconds(1);
        Assert.Equal(whole, lines.OnScreen().Max.Y);
        _view.App.Tap("Bubble");
        _view.App.Seconds(8);
        Assert.InRange(lines.OnScreen().Max.Y, 0, gifts + 1);
    }

    [Fact]
    public void In_a_world_a_cloud_waits_for_what_falls_and_stays_below_it_while_the_owner_breathes()
    {
        using var view = Start();
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        var gift = Show(Star);
        // The cloud must be there by the time the star is below the owner's chest, or it would
        // fall through.
        _view.App.Finish(Engine.App.Frame.Until(() => gift.LowestPosition.Y < _manager.HostChest.Y));
        Assert.True(HasCloud());
        for (var i = 0; i < 60; i++)
        {
            // Moves the star up and down by 0.05 around the height of the chest, which is the
            // border where the cloud could flicker. Sixty frames make nearly one full swing.
            gift.Owner.Position = gift.Owner.Position with { Y = _manager.HostChest.Y + 0.05f * MathF.Sin(i / 10f) };
            _view.App.Frames(1);
            Assert.True(HasCloud());
        }
    }

    [Fact]
    public void A_card_asks_the_same_question_on_each_stage_in_its_right_size_and_waits_for_closet_and_draw()
    {
        using var view = Start();
        var card = Show(Question);
        var question = TextOn(card);
        // The size is taken on the stage and compared after the way through the world, so a scale
        // left over from there would be noticed.
        var size = card.Owner.LocalScale;
        _manager.SetEnabledWorldMode(enabledRoomMode: false);
        Assert.Equal(question, TextOn(NextCard()));
        _manager.SetDisabledWorldMode();
        Assert.Equal(question, TextOn(NextCard()));
        // It follows the head, so its distance from the camera changes a little.
        Assert.Equal(size.X, _manager.GetAllGiftControllers().Single().Owner.LocalScale.X, 0.02f);

        var closet = _view.Get<LiveClosetStatus>();
        closet.IsOpen.Value = true;
        _view.App.Seconds(5);
        // The open closet takes the card away, and closing it brings a card with the same
        // question.
        Assert.Empty(OnStage);
        closet.IsOpen.Value = false;
        Assert.Equal(question, TextOn(NextCard()));

        var canvases = _view.Get<UIManager>();
        // A canvas of its own stands for a draw in progress. Setting the property back to the
        // middle canvas ends it, and the card may return.
        canvases.GachaResultGiftCanvas = new SceneObject(UIManager.GachaResultGiftCanvasName);
        _view.App.Seconds(5);
        Assert.Empty(OnStage);
        canvases.GachaResultGiftCanvas = canvases.MiddleCanvas;
        Assert.Equal(question, TextOn(NextCard()));

        GiftController NextCard()
        {
            _view.App.Finish(Engine.App.Frame.Until(() => OnStage.Any()));
            return _manager.GetAllGiftControllers().Single();
        }

        // The card comes before its text, so the wait goes on until the text is no longer empty.
        string TextOn(GiftController gift)
        {
            var text = gift.Owner.GetBelow<TextGraphic>()!;
            _view.App.Finish(Engine.App.Frame.Until(() => text.Text != ""));
            return text.Text;
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Gifts_follow_the_owner_into_a_world_as_soon_as_they_have_arrived(bool isViewer)
    {
        using var view = Start();
        if (isViewer)
            WatchOwner();
        else
            GoOnAir();
        _manager.SetEnabledWorldMode(enabledRoomMode: false);
        // Spawn and not Show, because nobody has arrived yet in the world and a wait for the gift
        // would not end.
        Spawn(Cake);
        var asked = Spawn(Question);
        _view.App.Seconds(5);
        Assert.Empty(OnStage);

        var avatar = Arrive(new Vector3(3, 0, 5));
        var card = _view.App.Finish(asked)!;
        _view.App.Finish(Engine.App.Frame.Until(() => OnStage.Count() == 2));
        // Near the avatar but not inside it: the distance has to be between 0.5 and 2.
        Assert.All(_manager.GetAllGiftControllers(), gift => Assert.InRange(Vector3.Distance(gift.Owner.Position, avatar.Owner.Position), 0.5f, 2));

        // After a lost connection the owner may come back as a new avatar.
        var place = card.Owner.Position;
        // Registering no avatars imitates the lost connection. The card must keep its place until
        // there is a new avatar to follow.
        _view.Get<AvatarManagerService>().Register(new OwnAvatars());
        _view.App.Frames(2);
        Assert.Equal(place, card.Owner.Position);
        avatar = Arrive(new Vector3(-3, 0, 5));
        _view.App.Frames(2);
        Assert.InRange(Vector3.Distance(card.Owner.Position, avatar.Owner.Position), 0.5f, 2);
    }

    [Fact]
    public void Viewers_see_no_card_over_the_capsule_of_a_draw()
    {
        using var view = Start();
        WatchOwner();
        Show(Question);
        // The capsule's canvas appears after the card, so the card already shown must leave within
        // two frames.
        _view.Get<UIManager>().GachaResultGiftCanvas = new SceneObject(UIManager.GachaResultGiftCanvasName);
        _view.App.Frames(2);
        Assert.Empty(OnStage);
    }

    [Fact]
    public void A_late_record_from_a_world_does_not_hold_a_card_before_a_viewers_camera()
    {
        using var view = Start();
        // The usual place before the camera is read first, because WatchOwner clears the stage.
        var place = Show(Question).Owner.LocalPosition;
        WatchOwner();
        var late = new GiftMotion { EntityId = ++_lastEntityId, GiftId = Question };
        // The record carries a position from a world. A card that is held before the camera must
        // ignore it and take its usual place.
        late.ChildObjectTransforms.Add(new(0, new(0.5f, 1.2f, 2), default));
        var card = _view.App.Finish(_manager.Spawn(late, waitOnlyLoadGift: false, default))!;
        Assert.Equal(place, card.Owner.LocalPosition, (one, other) => Vector3.Distance(one, other) < 0.2f);
    }

    [Fact]
    public void A_viewers_gift_also_falls_when_each_frame_brings_a_record()
    {
        using var view = Start();
        WatchOwner();
        var star = Show(Star);
        var landed = new GiftMotion();
        landed.ChildObjectTransforms.Add(new(0, new(0.1f, 0.7f, 0.3f), default));
        for (var frame = 0; frame < 60; frame++)
        {
            // The same landing point arrives in each of 60 frames. If every record began the
            // movement anew, the star would never get there.
            star.SetCollabGiftMotionData(landed, divideNum: 0);
            _view.App.Frames();
        }
        Assert.Equal(new(0.1f, 0.7f, 0.3f), star.Owner.LocalPosition, static (one, other) => Vector3.Distance(one, other) < 0.02f);
    }

    [Theory]
    [InlineData(30, true)]
    [InlineData(200, false)]
    public void A_guest_who_comes_back_wears_a_gift_for_the_rest_of_its_time(float secondsAway, bool isWornAgain)
    {
        using var view = Start();
        // With a life of 120 seconds, an absence of 30 leaves something to wear and one of 200
        // does not.
        _manager.Init([Kind(Wreath) with { MobileExpireSecond = 120 }]);
        GoOnAir();
        var live = _view.Get<LiveService>();
        var slot = Invite("ben");
        var wreath = Give(Wreath, "ben");
        var left = wreath.LifeTime;

        // Leaving has two steps: the guest is off the list but still seen in the slot, and Release
        // then empties it. The wreath goes with the second step.
        live.CollabUsers = [];
        _view.App.Frames(2);
        Assert.True(wreath.Owner.IsBelow(slot.Owner)); // while they walk off
        slot.Release();
        Assert.Empty(OnStage);
        // Neither the owner nor another guest gets it meanwhile.
        live.CollabAvailable.Value = false;
        _view.App.Seconds(secondsAway);
        Assert.Empty(OnStage);
        // The list of guests is empty, so Invite uses the same slot again.
        Invite("ben");
        if (isWornAgain)
            _view.App.Finish(Engine.App.Frame.Until(IsWorn)); // it loads in the background
        else
            _view.App.Seconds(3);
        // Whether it is worn again or not, the wreath must not turn up among the gifts that wait
        // for a wearer.
        Assert.Equal((isWornAgain, 0), (IsWorn(), _manager.EquipGiftList.Count));

        // The life left must be shorter than before by more than the absence, which proves that
        // time went on meanwhile.
        bool IsWorn() => _manager.GetAllGiftControllers().Any(gift => gift.Owner.IsBelow(slot.Owner) && gift.LifeTime < left - secondsAway);
    }

    [Fact]
    public void A_late_record_of_what_a_guest_wore_who_has_left_does_not_put_it_on_the_owner()
    {
        using var view = Start();
        WatchOwner();
        var late = new GiftMotion
        {
            EntityId = ++_lastEntityId,
            GiftId = Crown,
            TargetPumloId = "ben",
        };
        // The target is no longer there, so the record gives no gift at all instead of falling
        // back to the owner.
        Assert.Null(_view.App.Finish(_manager.Spawn(late, waitOnlyLoadGift: false, default)));
    }

    [Fact]
    public void A_guest_who_leaves_while_gifts_are_paused_takes_their_worn_gifts_along()
    {
        using var view = Start();
        GoOnAir();
        var live = _view.Get<LiveService>();
        var slot = Invite("ben");
        Give(Wreath, "ben");

        _manager.SetPauseState(true);
        // The guest leaves entirely within the pause, so the manager has to catch up on it
        // afterwards. If the old wreath were kept, it could stand in the way of the next one,
        // which must go to the owner.
        live.CollabUsers = [];
        live.CollabAvailable.Value = false;
        slot.Release();
        _manager.SetPauseState(false);
        Assert.True(Show(Wreath).Owner.IsBelow(Avatar.Owner));
    }

    [Fact]
    public void Gifts_change_by_hitting_the_table_by_being_fed_and_with_time()
    {
        using var view = Start();
        var egg = Show(10);
        var seed = Show(12);
        var snowman = Show(28);
        Show(13);
        Show(13);
        // Two drops are not enough. The third, below, makes the flower bloom at once.
        Assert.False(seed.Owner.Find("Bloom")!.Active);
        Show(13);
        Assert.True(seed.Owner.Find("Bloom")!.Active);
        _view.App.Seconds(8);
        Assert.True(egg.Owner.Find("Chick")!.Active && snowman.Owner.Find("Snowman")!.Active);
        // The egg is turned into the data that is sent and back again, to check which value its
        // Transform attribute has on arrival.
        Assert.Equal(0, SarnetGiftSync.ConvertToGiftMotionData(SarnetGiftSync.ConvertToGiftTrackData(egg))[GiftAttribute.Transform]);
    }

    [Fact]
    public void Viewers_get_new_gifts_before_resting_ones()
    {
        using var view = Start();
        for (var i = 0; i < 30; i++)
            Show(Star);
        // Starts the sending of gifts, which the test reads through the builder instead of a
        // connection.
        _view.Get<SarnetGiftSync>().StartSync(_manager);
        _view.App.Seconds(15);
        // Otherwise some gifts of the pile would roll on, and be sent to viewers because they move.
        foreach (var body in Engine.App.Scene.GetAll<RigidBody>())
            body.Kinematic = true;
        var next = _view.Get<SarnetMotionSyncService>().MotionDataBuilder.GiftTrackBuilder;
        // Takes out what has gathered so far, so that the next build holds only the records of the
        // second that follows.
        next.Build();
        _view.App.Seconds(1);
        // Within one second each gift of the pile has its turn. A gift may have several records,
        // hence Distinct.
        Assert.Equal(OnStage.Order(), next.Build().GiftList.Select(gift => gift.EntityId).Distinct().Order());

        var duck = Show(Duck);
        next.Build();
        // A quarter of a second is too short for a whole round, so the duck must have been
        // preferred to the resting stars.
        _view.App.Seconds(0.25f);
        Assert.Contains(duck.SyncData.EntityId, next.Build().GiftList.Select(gift => gift.EntityId));
    }

    [Fact]
    public void A_gift_counts_as_resting_when_all_its_pieces_rest()
    {
        using var view = Start();
        _view.Get<SarnetGiftSync>().StartSync(_manager);
        var egg = Show(10);
        _view.App.Finish(Engine.App.Frame.Until(() => egg.LiesStill), withinSeconds: 20);
        // The egg may not count as lying still before it has hatched, so the chick must be out
        // when the wait ends.
        Assert.True(egg.Owner.Find("Chick")!.Active);
    }

    [Fact]
    public void Likes_fall_ten_at_a_time()
    {
        using var view = Start();
        _view.Get<LiveService>().LikeCount.Value = 25;
        // 25 likes bring ten gifts at first, and half a second later there must still be just
        // these ten.
        _view.App.Finish(Engine.App.Frame.Until(() => OnStage.Count() == 10));
        _view.App.Seconds(0.5f);
        // Gifts made from likes are numbered from 3,000,001, apart from the ids that the test
        // gives out.
        Assert.Equal(Enumerable.Range(3_000_001, 10), OnStage);
    }

    [Fact]
    public void The_owner_looks_delighted_at_gifts_but_not_at_every_like()
    {
        using var view = Start();
        _view.Get<LiveService>().LikeCount.Value = 1;
        _view.App.Finish(Engine.App.Frame.Until(() => OnStage.Any()));
        // A like brings a gift onto the stage but must leave the brows at 0, whereas the star
        // raises them above 0.5.
        Assert.Equal(0, RaisedBrows());
        Show(Star);
        _view.App.Seconds(0.5f);
        Assert.True(RaisedBrows() > 0.5f);

        static float RaisedBrows() => Engine.App.Scene.Get<IdleFace>()!.Motion.CurrentValue.Dictionary!["eyeWide_L"];
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void In_a_wide_window_flower_stands_leave_the_side_of_the_comments_free(bool hasGuest)
    {
        using var view = Start();
        Engine.App.Screen.SetSize(1280, 800);
        GoOnAir();
        if (hasGuest)
            Invite("guest");
        var stands = Enumerable.Range(0, 5).Select(_ => Show(FlowerStand)).ToList();
        _view.App.Seconds(3);
        // The width of the comments' side is given in units and turned into pixels, as the texts
        // are measured on the screen.
        var comments = LiveLayout.LeftSideWidth * LiveLayout.PixelsPerUnit;
        Assert.All(stands, stand => Assert.InRange(stand.TextsOnScreen.Single().X, comments, 1280));
    }

    [Theory]
    [InlineData(0, 2)]
    [InlineData(0, 5)]
    [InlineData(1, 1)]
    [InlineData(1, 2)]
    [InlineData(2, 2)]
    public void In_a_narrow_window_the_names_on_flower_stands_are_whole_beside_or_above_the_heads(int guests, int count)
    {
        using var view = Start();
        Engine.App.Screen.SetSize(540, 960);
        GoOnAir();
        for (var i = 0; i < guests; i++)
            Invite($"guest{i}");
        // Brings the avatars' arrangement up to date with the guests before the stands look for
        // room beside or above them.
        _view.Get<CollabHelperService>().UpdateCollabStatus();
        var stands = Enumerable.Range(0, count).Select(_ => Show(FlowerStand)).ToList();
        _view.App.Seconds(6);
        var names = stands.ConvertAll(static stand => stand.TextsOnScreen.Single());
        Assert.All(names, static name => Assert.True(name is { X: >= 0, Y: >= 0 } && name.Max.X <= 540 && name.Max.Y < 0.9f * 960, $"{name}"));
        var faces = FacesOnScreen.FindBare().ToList();
        // Makes sure that all the faces were found, since otherwise the check for overlaps could
        // pass with nothing to compare.
        Assert.Equal(1 + guests, faces.Count);
        Assert.All(names, name => Assert.DoesNotContain(faces, face => face.Overlaps(name)));
        // A name overlaps itself, so a single match means that it overlaps no other.
        Assert.All(names, name => Assert.Single(names, other => other.Overlaps(name)));
        // The middle of the flowers is seen, too.
        var camera = Engine.App.Scene.MainCamera!;
        var heads = FacesOnScreen.Find(withHats: true).ToList();
        var flowers = stands.ConvertAll(stand => camera.ToScreen(Bounds.Of(stand.Owner.Find("Stand")!).Center).AsVector2());
        Assert.All(flowers, middle => Assert.DoesNotContain(heads, head => head.Contains(middle)));
    }

    [Fact]
    public void Gift_stands_have_their_own_position_in_a_room()
    {
        using var view = Start();
        Show(14);
        var second = Show(14);
        _view.App.Seconds(1);
        // The second stand has its own place beside the first. The room has another set of places,
        // and the stage's must be back exactly after the return.
        Assert.Equal(new Vector3(0.15f, 0.87f, -1.25f), second.Owner.LocalPosition);
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        Assert.Equal(new Vector3(0.3f, 0.5f, -2.25f), second.Owner.LocalPosition);
        _manager.SetDisabledWorldMode();
        Assert.Equal(new Vector3(0.15f, 0.87f, -1.25f), second.Owner.LocalPosition);
    }

    [Fact]
    public void In_a_room_a_stand_comes_behind_people_and_stays_until_somebody_needs_its_place()
    {
        using var view = Start();
        Engine.App.Screen.SetSize(1280, 800);
        GoOnAir();
        var owner = Arrive(Vector3.Zero);
        // Distances are measured from the owner's feet. The camera looks along negative Z, so a
        // smaller Z is farther from it and thus behind the owner.
        var feet = owner.CharacterView.GetFeet()!.Value;
        var camera = Engine.App.Scene.GetAll<Camera>().Single(static camera => camera.Main).Owner;
        camera.Position = feet + new Vector3(0, 1.2f, 4);
        camera.Rotation = Rotations.Look(-Vector3.UnitZ, Vector3.UnitY);
        _view.App.Seconds(3);

        var places = _view.Get<PlacesBehindPeople>();
        // Find gets the places already taken and returns a free one. It can return null, in which
        // case reading Value throws and the test fails.
        var place = places.Find([])!.Value;
        Assert.True(place.Z < feet.Z, $"It stands before the owner, at {place - feet}.");
        var second = places.Find([place])!.Value;
        Assert.True(Math.Abs(second.X - place.X) > 0.4f, $"One stands at {place - feet} and hides another at {second - feet}.");

        // In first person the owner hides nothing.
        owner.SetVisibility(false);
        // With nobody to hide the stand, the best place is straight behind the feet, without a
        // step to the side.
        Assert.Equal(feet.X, places.Find([])!.Value.X, 0.1f);
        owner.SetVisibility(true);

        // Nor does a film that begins beside the camera and ends behind it.
        var film = new SceneObject("Film")
        {
            Position = camera.Position + new Vector3(3, 0, -0.5f),
            Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI / 2),
            LocalScale = new(2, 1, 1),
        };
        film.Add<MeshRenderer>();
        film.Add<MediaOutput>();
        Assert.True(Vector3.Distance(places.Find([])!.Value, place) < 0.1f);

        // As many as there may be, which is more than the picture has room for.
        var all = new List<Vector3>();
        // Each place found is handed back as taken. There must be an answer 20 times, even when
        // the picture is full.
        while (all.Count < 20)
            all.Add(places.Find(all)!.Value);

        // The owner sits on the edge of a bed, or of a sofa, whose box is as high as its back. That hides legs.
        var floor = new SceneObject("Floor") { Layer = LayerValue.WorldStageLayer, Position = new(0, -1, 0) };
        floor.Add<BoxCollider>().Size = new(40, 2, 40);
        var rug = new SceneObject("Rug") { Layer = LayerValue.MultiGameLayer, Position = feet + new Vector3(0, 0.015f, -0.7f) };
        rug.Add<BoxCollider>().Size = new(3, 0.03f, 2);
        // The height of the box and how far behind the feet a stand has to be: a low bed of 0.5
        // asks for 1.2, a sofa with a back of 0.9 for 1.
        foreach (var (height, depth) in new[] { (0.5f, 1.2f), (0.9f, 1) })
        {
            var seat = new SceneObject("Seat")
            {
                Layer = LayerValue.MultiGameLayer,
                Position = feet + new Vector3(0, 0.2f, -0.7f),
                LocalScale = new(2, 0.4f, 1.2f),
            };
            seat.Add<MeshRenderer>().Mesh = Engine.App.Assets.Load<Mesh>("Engine/Cube");
            var box = seat.Add<BoxCollider>();
            // The size is in the seat's own units, whose height is 0.4. For 0.5 that gives 1.25,
            // and the centre rises by 0.125, or 0.05 in the room, so the box still begins at the
            // floor.
            box.Size = new(1, height / 0.4f, 1);
            box.Center = new(0, (height / 0.4f - 1) / 2, 0);
            _view.App.Frames(1);
            var above = feet + new Vector3(0, 0.8f, -0.7f);
            // The depth must reach to the floor, whose surface is at 0. Neither the seat nor the
            // thin rug may count as ground.
            Assert.Equal(above.Y, StandSurroundings.DepthBelow(above), 0.05f);
            var besideSeat = new List<Vector3>();
            while (besideSeat.Count < 4)
                besideSeat.Add(places.Find(besideSeat)!.Value);
            // A stand may be at the side of the seat or behind it, but not on it.
            Assert.All(
                besideSeat,
                stand => Assert.True(Math.Abs(stand.X - feet.X) > 0.9f || stand.Z < feet.Z - depth, $"One stands on the seat, at {stand - feet}.")
            );
            // Removed at once, so that the next seat does not share the place with this one.
            seat.DestroyNow();
        }
        rug.DestroyNow();

        // The bed is in a corner, and more stands come than have room around it.
        var bed = new SceneObject("Bed")
        {
            Layer = LayerValue.MultiGameLayer,
            Position = feet + new Vector3(0.6f, 0.25f, -0.7f),
            LocalScale = new(2.2f, 0.5f, 1.2f),
        };
        bed.Add<BoxCollider>();
        bed.Add<MeshRenderer>().Mesh = Engine.App.Assets.Load<Mesh>("Engine/Cube");
        var walls = new SceneObject("Walls") { Layer = LayerValue.WorldStageLayer, Position = feet + 1.5f * Vector3.UnitY };
        // The walls' inner faces are 1.35 behind the feet and 0.5 to the left, which leaves the
        // bed hardly any free floor around it.
        foreach (var (center, size) in new (Vector3, Vector3)[] { (new(0, 0, -2.35f), new(20, 3, 2)), (new(-1.5f, 0, 0), new(2, 3, 20)) })
        {
            var wall = walls.Add<BoxCollider>();
            wall.Center = center;
            wall.Size = size;
        }
        _view.App.Frames(1);
        var inCorner = new List<Vector3>();
        while (inCorner.Count < 6)
            inCorner.Add(places.Find(inCorner)!.Value);
        // Even with too little room, the six places must differ from one another.
        Assert.Equal(6, inCorner.Distinct().Count());
        // The bed is 0.5 high, so a stand has to begin above half its height.
        Assert.All(inCorner, stand => Assert.True(stand.Y > feet.Y + 0.25f, $"Flowers are in the bed, at {stand - feet}."));
        bed.DestroyNow();
        walls.DestroyNow();

        // A headboard, for example, which has no collider.
        var board = new SceneObject("Board")
        {
            Layer = LayerValue.MultiGameLayer,
            Position = place + new Vector3(0, 0.5f, 0.4f),
            LocalScale = new(0.5f, 1, 0.05f),
        };
        board.Add<MeshRenderer>().Mesh = Engine.App.Assets.Load<Mesh>("Engine/Cube");
        _view.App.Frames(1);
        Assert.True(Vector3.Distance(places.Find([])!.Value, place) > 0.2f, "It stays behind the board.");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void In_a_room_a_stand_is_before_no_face_even_if_the_owner_looks_from_behind(bool isInRoom)
    {
        using var view = Start();
        Engine.App.Screen.SetSize(1280, 800);
        GoOnAir();
        // Tells the live that a room is being played, which is what the two cases differ in.
        if (isInRoom)
            _view.Get<LiveService>().SetPlayingLiveGame(new LiveGame { GameId = 2, ServiceName = RoomService.ServiceName });
        var feet = Arrive(Vector3.Zero).CharacterView.GetFeet()!.Value;
        var camera = Engine.App.Scene.GetAll<Camera>().Single(static camera => camera.Main).Owner;
        // The camera is behind the owner and to the side, so what is behind people in the picture
        // is in front of their faces.
        camera.Position = feet + new Vector3(2.8f, 1.2f, -2.8f);
        camera.Rotation = Rotations.Look(new(-1, 0, 1), Vector3.UnitY);
        _view.App.Seconds(3);

        var way = _view.Get<PlacesBehindPeople>().Find([])!.Value - feet;
        // In a room the place must be behind the owner or well to the side. Elsewhere the picture
        // alone decides, and the stand comes close before them.
        Assert.Equal(isInRoom, way.Z < 0 || Math.Abs(way.X) > 0.5f);
    }

    [Fact]
    public void The_names_on_two_scrolls_in_a_room_do_not_lie_over_each_other()
    {
        using var view = Start();
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        Show(Scroll);
        Show(Scroll);
        var third = Show(Scroll);
        Assert.Equal(new Vector3(-0.1f, 1.7f, -1.85f), third.Owner.LocalPosition);
        var boards = _manager.GetAllGiftControllers().Select(static gift => gift.Owner.Find("Board")!.Position.X).ToList();
        // The boards of the second and third scroll are compared. At least 0.39 between them keeps
        // their names apart.
        Assert.InRange(Math.Abs(boards[1] - boards[2]), 0.39f, 0.5f);
    }

    [Fact]
    public void A_stand_that_came_into_a_room_before_its_owner_rested_is_where_one_sent_later_would_be()
    {
        using var view = Start();
        GoOnAir();
        _view.Get<AvatarManagerService>().Register(new OwnAvatars(Avatar));
        var floor = new SceneObject("Floor") { Layer = LayerValue.WorldStageLayer, Position = new(0, -1, 0) };
        floor.Add<BoxCollider>().Size = new(40, 2, 40);
        var camera = Engine.App.Scene.GetAll<Camera>().Single(static camera => camera.Main).Owner;
        camera.Position = Avatar.Owner.Position + new Vector3(0, 1.4f, 4);
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        var first = Show(14);
        // Owner and camera move by the same amount, so the picture stays the same and only the
        // place in the room changes.
        Avatar.Owner.Position -= 0.5f * Vector3.UnitX;
        camera.Position -= 0.5f * Vector3.UnitX;
        _view.App.Seconds(5);
        var place = first.Owner.Position;
        // The first stand must be gone before the later one comes, or its place would count as
        // taken.
        first.SetLifeTimeExpired();
        _view.App.Seconds(3);
        var later = Show(14);
        _view.App.Seconds(3);
        Assert.Equal(later.Owner.Position.X, place.X, 0.02f);
        Assert.Equal(later.Owner.Position.Z, place.Z, 0.02f);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_stand_in_a_room_has_its_feet_on_the_floor_after_the_table_below_it_was_put_away(bool isViewer)
    {
        using var view = Start();
        if (isViewer)
            WatchOwner();
        else
            GoOnAir();
        Arrive(Vector3.Zero);
        var floor = new SceneObject("Floor") { Layer = LayerValue.WorldStageLayer, Position = new(0, -1, 0) };
        floor.Add<BoxCollider>().Size = new(40, 2, 40);
        // The table's surface is at 0.1 and the floor's at 0, so the stand begins on the table.
        var table = new SceneObject("Table") { Layer = LayerValue.MultiGameLayer, Position = new(0, 0.05f, 0) };
        table.Add<BoxCollider>().Size = new(40, 0.1f, 40);
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        var stand = new GiftMotion { EntityId = ++_lastEntityId, GiftId = FlowerStand };
        // A viewer's stand gets its place from the record, whose height of 0 must still be fitted
        // to what is below.
        if (isViewer)
            stand.ChildObjectTransforms.Add(new(0, new(1, 0, -1), default));
        var legs = _view.App.Finish(_manager.Spawn(stand, waitOnlyLoadGift: false, default))!.Owner.Find("Legs")!;
        _view.App.Seconds(3);
        Assert.Equal(0.1f, LowerEnd(), 0.01f);
        table.DestroyNow();
        _view.App.Seconds(0.6f);
        Assert.Equal(0, LowerEnd(), 0.01f);

        // The legs reach as far below their centre as their Y scale says, so this is the height of
        // their feet.
        float LowerEnd() => legs.Position.Y - legs.Scale.Y;
    }

    [Fact]
    public void Back_in_a_room_a_stand_waits_out_of_sight_until_people_rest()
    {
        using var view = Start();
        GoOnAir();
        var owner = Arrive(Vector3.Zero);
        var stand = Show(FlowerStand);
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        for (var step = 0; step < 10; step++)
        {
            owner.Owner.Position += 0.1f * Vector3.UnitX;
            _view.App.Seconds(0.3f);
            // Out of sight means far below the room: the stand stays in the scene while the owner
            // keeps moving and never rests.
            Assert.True(stand.Owner.Position.Y < -100);
        }
        _view.App.Seconds(4);
        Assert.InRange(Vector3.Distance(stand.Owner.Position, owner.Owner.Position), 0.1f, 2);
    }

    [Fact]
    public void A_stand_stays_where_it_came_until_its_owner_sits_down_and_no_longer_sees_it_or_rests_out_of_sight()
    {
        using var view = Start();
        Engine.App.Screen.SetSize(1280, 800);
        GoOnAir();
        var owner = Arrive(Vector3.Zero);
        var camera = Engine.App.Scene.GetAll<Camera>().Single(static camera => camera.Main).Owner;
        camera.Position = owner.CharacterView.GetFeet()!.Value + new Vector3(0, 1.2f, 4);
        camera.Rotation = Rotations.Look(-Vector3.UnitZ, Vector3.UnitY);
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        var stand = Show(FlowerStand);
        _view.App.Seconds(6);
        var place = stand.Owner.Position;
        // The owner sits down where they see it, gets up, walks through the room, and comes to where the stand is.
        SitDownAt(Vector3.Zero);
        Assert.Equal(place, stand.Owner.Position);
        // The owner gets up first, because walking through the room, even to the stand itself,
        // must not move it.
        owner.Controller.Animation!.EndPlayingGameAnimations();
        foreach (var way in new Vector3[] { Vector3.Zero, new(5, 0, 3), place with { Y = 0 } })
        {
            MoveTo(way);
            Assert.Equal(place, stand.Owner.Position);
        }
        // Sitting down where the stand is hides it, so now it has to look for a place nearby.
        SitDownAt(place with { Y = 0 });
        var besideSeat = stand.Owner.Position;
        Assert.InRange(Vector3.Distance(besideSeat, place), 0.3f, 2.5f);
        // Turning the camera away is no reason to move, even if the stand is no longer in the
        // picture.
        camera.Rotation = Rotations.Look(Vector3.UnitX, Vector3.UnitY);
        _view.App.Seconds(4);
        Assert.Equal(besideSeat, stand.Owner.Position);
        camera.Rotation = Rotations.Look(-Vector3.UnitZ, Vector3.UnitY);
        // The owner rests 20 units away, where the stand is out of sight, and it has to follow.
        MoveTo(20 * Vector3.UnitX);
        Assert.InRange(Vector3.Distance(stand.Owner.Position, owner.Owner.Position), 0.1f, 2.5f);

        void SitDownAt(Vector3 position)
        {
            var emotes = _view.Get<AvatarEmoteService>();
            var clap = _view.App.Finish(emotes.CreateAvatarEmoteContainerAsync(new SelectedAvatarEmote(0, 1070, "any"), default))!;
            var clip = clap.GestureEmoteAnimationParameters[0].Animation!.CommonAnimation;
            // Any clip will do: sitting is told by a looping animation on the base layer together
            // with the lower position.
            var sit = new AnimationParameter
            {
                CommonAnimation = clip,
                TargetLayer = AvatarAnimationLayer.WrappedBase,
                IsLoop = true,
            };
            owner.Controller.Animation!.StartGameAnimation(sit);
            MoveTo(position - 0.3f * Vector3.UnitY);
        }

        void MoveTo(Vector3 position)
        {
            // The camera is moved first, since the way is derived from the owner's old position.
            // Owner and camera thus keep their distance, and four seconds let people come to rest.
            camera.Position += position - owner.Owner.Position;
            owner.Owner.Position = position;
            _view.App.Seconds(4);
        }
    }

    [Fact]
    public void A_stand_makes_room_for_furniture_when_the_owner_has_decorated()
    {
        using var view = Start();
        GoOnAir();
        Arrive(Vector3.Zero);
        _manager.SetEnabledWorldMode(enabledRoomMode: true);
        var stand = Show(FlowerStand);
        _view.App.Seconds(5);
        var place = stand.Owner.Position;
        var isBuilding = _view.Get<RoomService>().IsBuildMode;

        // Decorating without a change must leave the stand alone, so the move after the second
        // time is due to the wardrobe.
        Decorate();
        Assert.Equal(place, stand.Owner.Position);
        var wardrobe = new SceneObject("Wardrobe") { Layer = LayerValue.MultiGameLayer, Position = place + 0.5f * Vector3.UnitY };
        wardrobe.LocalScale = new(0.3f, 2, 0.3f);
        wardrobe.Add<MeshRenderer>().Mesh = Engine.App.Assets.Load<Mesh>("Engine/Cube");
        Decorate();
        Assert.InRange(Vector3.Distance(place, stand.Owner.Position), 0.2f, 3);

        // The stand may move once building has ended, and six seconds give it time to do so.
        void Decorate()
        {
            isBuilding.Value = true;
            _view.App.Seconds(1);
            isBuilding.Value = false;
            _view.App.Seconds(6);
        }
    }

    [Fact]
    public void A_scroll_keeps_its_slot_when_the_live_changes_stages()
    {
        using var view = Start();
        Show(Scroll);
        for (var moves = 0; moves < 2; moves++)
        {
            _manager.SetEnabledWorldMode(enabledRoomMode: true);
            _view.App.Seconds(3);
            _manager.SetDisabledWorldMode();
            _view.App.Seconds(3);
        }
        Show(Scroll);
        // Two rounds through a room must neither free the first scroll's slot nor take a second
        // one: it stays at 0 and the new scroll gets 0.1.
        Assert.Equal([0, 0.1f], _manager.GetAllGiftControllers().Select(static gift => gift.Owner.LocalPosition.X));
    }

    [Fact]
    public void A_gacha_effect_reenables_gestures_even_when_it_fails()
    {
        using var view = Start();
        var reveals = Engine.App.Scene.Get<DrawReveals>()!;
        var observer = Engine.App.Scene.Get<ScreenTouchObserver>()!;
        var wasOn = true;
        var showing = reveals.ShowGachaResultAsync(
            1,
            (_, _) =>
            {
                // Noted while the effect runs, since gestures must be off just then. The exception
                // that follows must reach the caller and still switch them on again.
                wasOn = observer.Enabled;
                throw new InvalidDataException();
            }
        );
        Assert.Throws<InvalidDataException>(() => _view.App.Finish(showing));
        Assert.True(!wasOn && observer.Enabled && !_view.Get<AvatarGesture>().ShouldUiHidden.Value);
    }

    /// <summary>Call it in the test's own body: the current app is an AsyncLocal, which an async set-up method would lose.</summary>
    [Fact]
    public void A_guest_who_leaves_the_stage_of_a_world_before_they_wear_a_gift_leaves_it_to_others()
    {
        using var view = Start();
        GoOnAir();
        Invite("ben");
        // The guest's avatar in the world is not the one in their slot on the stage, so the wreath
        // could be meant for either.
        var walker = _view.Get<AvatarModerator.Factory>().Create();
        walker.ChangeOwner("ben");
        Wear(walker, Original.F001);
        _view.Get<AvatarManagerService>().Register(new OwnAvatars(walker));
        Spawn(Wreath);
        _view.App.Finish(Engine.App.Frame.Until(() => _manager.EquipGiftList.Count == 1));

        // The pause holds the wreath back between the choice and the wearing, and in this gap the
        // guest leaves.
        _manager.SetPauseState(true);
        _manager.ChooseWearer(_manager.EquipGiftList[0], "ben");
        _view.Get<LiveService>().CollabUsers = [];
        _manager.SetPauseState(false);
        _view.App.Seconds(3);
        Assert.Empty(OnStage);
        // The wreath waits for a choice again, without a target, so that the owner can give it to
        // somebody else.
        Assert.Equal("", Assert.Single(_manager.EquipGiftList).SyncData.TargetPumloId);
    }

    [Fact]
    public void Who_gets_a_gift_gets_all_pieces_of_it_that_its_sender_has_sent()
    {
        using var view = Start();
        GoOnAir();
        Invite("ben");
        // Ann sends two wreaths and a crown, Eve one wreath. Choosing a wearer for one of Ann's
        // wreaths must take both out of the list, but leave her crown and Eve's wreath.
        foreach (var (id, sender) in new[] { (Wreath, "ann"), (Crown, "ann"), (Wreath, "eve"), (Wreath, "ann") })
        {
            var gift = new MediaGift(++_lastEntityId, sender, sender, id);
            _manager.Spawn(GiftMotion.Create(gift), waitOnlyLoadGift: false, default).Forget();
        }
        _view.App.Finish(Engine.App.Frame.Until(() => _manager.EquipGiftList.Count == 4));

        _manager.ChooseWearer(_manager.EquipGiftList.First(static gift => gift is { Gift.Id: Wreath, UserId: "ann" }), "ben");
        Assert.Equal([(Crown, "ann"), (Wreath, "eve")], _manager.EquipGiftList.Select(static gift => (gift.Gift.Id, gift.UserId)).Order());
    }

    [Fact]
    public void A_firework_show_is_heard_once_the_one_before_it_is_over()
    {
        using var view = Start();
        Show(FireworkShow);
        _view.App.Seconds(10);
        var second = Show(FireworkShow).Owner.Require<AudioSource>();
        _view.App.Seconds(1);
        // Eleven seconds after the first show began, the second is on stage but silent. After 22
        // seconds the first is over and the second is at full volume.
        Assert.Equal(0, second.Volume);
        _view.App.Seconds(11);
        Assert.Equal(1, second.Volume);
    }

    /// <summary>
    /// Brings up the owner's stage. The manager is there only after the avatar was reset, and gifts
    /// can be shown only once it reports the avatar as available. An Init result of 0 proves that
    /// each kind in the list has a template.
    /// </summary>
    private TestView Start()
    {
        _view = TestView.SignIn();
        new SceneObject("Camera").Add<Camera>().Main = true;
        _view.Router.ResetAvatar();
        _manager = _view.Get<GiftManagerService>().GiftManager!;
        _view.App.Finish(Engine.App.Frame.Until(() => _manager.IsAvailableEmoteGift(Avatar)), withinSeconds: 60);
        _master = _view.App.Finish(_manager.GetGiftMasterAsync(1, default))!;
        Assert.Equal(0, _manager.Init(_master));
        return _view;
    }

    /// <summary>The owner comes into a world.</summary>
    private AvatarModerator Arrive(Vector3 place)
    {
        var arrived = _view.Get<AvatarModerator.Factory>().Create();
        arrived.Owner.Position = place;
        Wear(arrived, Original.F001);
        _view.Get<AvatarManagerService>().Register(new OwnAvatars(arrived));
        return arrived;
    }

    private void GoOnAir()
    {
        // The live belongs to the user themselves, whose own id becomes that of the media's owner.
        _view.Get<LiveService>().MediaOwnerPumloId.Value = Avatar.Controller.PumloId;
        _view.Get<LiveService>().SetOnAirMedia(new Media());
    }

    /// <summary>Makes the user a viewer of somebody else's live.</summary>
    private AvatarModerator WatchOwner()
    {
        // The launch option makes the app a viewer before the stage is set up for it. The last
        // Init then drops what was shown in the old role, so a test must send its gifts
        // afterwards.
        _view.Get<AppDataHolder>().LaunchOption = new LaunchOption { Type = "ClientRenderingViewer" };
        var owner = _manager.DefaultAvatars[1];
        owner.ChangeOwner("owner");
        owner.SetVisibility(true);
        Wear(owner, Original.F001);
        _view.Get<LiveService>().MediaOwnerPumloId.Value = "owner";
        _view.Get<LiveService>().SetOnAirMedia(new Media());
        _manager.Init(_master);
        return owner;
    }

    /// <summary>Brings a guest on stage.</summary>
    private AvatarModerator Invite(string pumloId)
    {
        var live = _view.Get<LiveService>();
        // The slot follows from the number of guests already there. It is dressed before the guest
        // is listed, so the app does not meet a guest without a body.
        var slot = _manager.DefaultAvatars[2 + live.CollabUsers.Count];
        slot.ChangeOwner(pumloId);
        Wear(slot, Original.F001);
        live.CollabAvailable.Value = true;
        live.CollabUsers = [.. live.CollabUsers, new CollabUser { PumloId = pumloId }];
        return slot;
    }

    /// <summary>The owner chooses who wears the gift.</summary>
    private GiftController Give(int id, string wearer)
    {
        // Not Show, since the gift appears only after the choice. The list must hold no other
        // gift, because the wait is for exactly one.
        var given = Spawn(id);
        _view.App.Finish(Engine.App.Frame.Until(() => _manager.EquipGiftList.Count == 1));
        _manager.ChooseWearer(_manager.EquipGiftList[0], wearer);
        return _view.App.Finish(given, withinSeconds: 10)!;
    }

    private MGift Kind(int id) => _master.Single(gift => gift.Id == id);

    private void Wear(AvatarModerator avatar, Original body) => _view.App.Finish(avatar.ReloadAvatarDirectAsync(TestStage.LookOf(body), default));

    private Task<GiftController?> Spawn(int id) =>
        _manager.Spawn(new GiftMotion { EntityId = ++_lastEntityId, GiftId = id }, waitOnlyLoadGift: false, default);

    private bool HasCloud() => _manager.BesideOwner.Owner.Children.Any(static thing => thing.Get<GiftController>() == null);

    /// <summary>
    /// For gifts that can appear without further help. One that waits in the queue, for a wearer or
    /// for an arrival needs Spawn.
    /// </summary>
    private GiftController Show(int id) => _view.App.Finish(Spawn(id))!;
}
