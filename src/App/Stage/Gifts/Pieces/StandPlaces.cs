namespace Tesmira.Features;

/// <summary>
/// Where stands are seen on the stage: on the floor beside people or, in a picture without room there, behind people and above them. All are as large as
/// lets them show their flowers. It measures across the picture, from the stage's middle to the right.
/// </summary>
public sealed class StandPlaces(CollabHelperService stage, LiveService live)
{
    /// <summary>Behind the back line.</summary>
    private const float Depth = 1;

    /// <summary>Half as wide as a board with a name, and from its upper edge down to the lower end of the flowers, of the board and of the stand.</summary>
    private const float HalfWidth = 0.215f;
    private const float HeightOfFlowers = 0.68f;
    private const float HeightOfBoard = 0.2f;
    private const float Height = 1;

    /// <summary>Half as wide as the cup of a trophy, which is wider than boards and flowers. With a little air, the edges of the picture cut nothing off.</summary>
    private const float HalfCup = 0.31f;

    /// <summary>Half as wide as a person whose arms hang down, and as a head with its hair.</summary>
    private const float HalfBody = 0.27f;
    private const float HalfHead = 0.2f;

    /// <summary>From the top of a head down to the shoulders.</summary>
    private const float HeightOfHead = 0.5f;

    /// <summary>How high a head reaches that has not loaded yet.</summary>
    private const float UsualTop = 1.6f;

    /// <summary>Nothing stands above players: there is what the game shows.</summary>
    private const float TopInGame = 10;

    /// <summary>Heads that move less than this, or are back sooner, don't move a stand: people jump and dance.</summary>
    private const float MaxSway = 0.06f;
    private const float SecondsToRest = 1;

    /// <summary>Scrolls hang in the middle, before the stands.</summary>
    private const float HalfScroll = 0.13f;

    /// <summary>What buttons take at the right edge, and comments at the left one, in units of the window's canvas.</summary>
    private const float WidthOfButtons = 56;
    private const float WidthOfComments = 307;
    private static readonly Vector2 SmallestWindow = new(375, 667);

    /// <summary>What the title takes at the upper edge, and farther down the buttons at the right: parts of the picture's height.</summary>
    private const float HeightOfTitle = 0.15f;
    private const float HeightOfButtons = 0.18f;

    /// <summary>Further rows look over the first. In a game all stand before its wall.</summary>
    private const int MaxRows = 3;
    private const float DepthOfRows = 0.07f;

    /// <summary>Between two places that are looked at.</summary>
    private const float StepAcross = 0.02f;

    /// <summary>How much lower a place has to be to be better than one that is nearer to the middle: a part of the distance.</summary>
    private const float Aside = 0.8f;

    /// <summary>Places at both sides are often alike. The devices of a live measure heads a little differently, and should still choose the same.</summary>
    private const float PreferenceForRight = 0.1f;

    /// <summary>In metres. A picture whose middle is so far from that of the last one is another view.</summary>
    private const float MinCut = 0.2f;

    /// <summary>Comments cover what stands at the left. This much higher is as good.</summary>
    private const float BehindComments = 0.6f;

    /// <summary>The best first: large ones, smaller ones, those of which comments hide some, and at last those of which people hide all but the name.</summary>
    private static readonly Layout[] Layouts =
    [
        .. from kind in (Layout[])
            [
                new(1, Seen: HeightOfFlowers, Distance: 0.5f, Rise: 0.4f, MayBeCovered: false),
                new(1, Seen: HeightOfFlowers, Distance: 0.5f, Rise: 0.4f, MayBeCovered: true),
                new(1, Seen: HeightOfBoard, Distance: 0.46f, Rise: 0.22f, MayBeCovered: true),
            ]
        from size in (float[])[1, 0.85f, 0.7f, 0.6f]
        select new Layout(size, size * kind.Seen, size * kind.Distance, size * kind.Rise, kind.MayBeCovered),
    ];

    /// <summary>All stands share what has been found. To measure all heads takes time.</summary>
    private const int FramesBetweenLooks = 10;
    private int _lookedAt;

    /// <summary>How many stands there are, as far as they have asked since the last look.</summary>
    private int _stands;

    /// <summary>What the places were found for.</summary>
    private (Rect Picture, int Stands, bool IsPlaying, bool HasScrolls) _scene;
    private List<Vector3> _heads = [];
    private readonly Stillness _stillness = new(MaxSway);

    /// <summary>The middle of each one's upper edge, in the order in which the places fill.</summary>
    private List<Vector3> _tops = [];
    private float _size = 1;

    /// <summary>The frame in which the view last changed at once, and with it the places of all stands.</summary>
    public int CutAt { get; private set; }

    private bool IsPlaying => live.PlayingLiveGameId > 0;

    private static bool HasScrolls =>
        App.Scene.Get<GiftManager>()!.GetAllGiftControllers().Any(static gift => gift.Status.Gift.MobileType == MobileGiftType.BackGroupKakejiku);

    /// <param name="height">How high the stand is when it has its full size.</param>
    /// <returns>The place on the stage, which faces the camera, and the part of its full size that the stand has there.</returns>
    public (Vector3 Place, float Size) Find(int slot, float height, SceneObject avatarStage)
    {
        _stands = Math.Max(_stands, slot + 1);
        var isCut = Vector2.Distance(App.Scene.Get<StageLens>()!.PictureAt(Depth).Center, _scene.Picture.Center) > MinCut;
        if (isCut)
            CutAt = App.Time.FrameCount;
        if (isCut || _stands > _scene.Stands || App.Time.FrameCount - _lookedAt >= FramesBetweenLooks)
            Look(avatarStage);
        // Where all places are taken, later ones stand before the first.
        var (layer, index) = Math.DivRem(slot, _tops.Count);
        var top = _tops[index];
        return (new Vector3(-top.X, top.Y - _size * height, top.Z + layer * StepAcross), _size);
    }

    private void Look(SceneObject avatarStage)
    {
        _lookedAt = App.Time.FrameCount;
        var lens = App.Scene.Get<StageLens>()!;
        var scene = (lens.PictureAt(Depth), _stands, IsPlaying, HasScrolls);
        _stands = 0;
        var heads = FindHeads(avatarStage);
        var isAtRest = _stillness.Look(heads) > SecondsToRest;
        if (scene == _scene && heads.Count == _heads.Count && (!isAtRest || Stillness.AreNear(heads, _heads, MaxSway)))
            return;
        _scene = scene;
        _heads = heads;
        _tops = [];
        foreach (var layout in Layouts)
        {
            var tops = FindTops(lens, layout);
            if (tops.Count > _tops.Count)
            {
                _tops = tops;
                _size = layout.Size;
            }
            if (_tops.Count >= _scene.Stands)
                return;
        }
        if (_tops.Count > 0)
            return;
        // Players fill the whole width. At its ends they hide only a part.
        _size = Layouts[^1].Size;
        var halfCup = _size * HalfCup;
        _tops =
        [
            new Vector3(_scene.Picture.Max.X - halfCup, _size * Height, -Depth),
            new Vector3(_scene.Picture.X + halfCup, _size * Height, -Depth),
        ];
    }

    /// <summary>
    /// The tops of the heads, where people stand or will when they have come to rest. Games line them up, some with avatars of their own.
    /// </summary>
    private List<Vector3> FindHeads(SceneObject avatarStage)
    {
        if (IsPlaying)
            return
            [
                .. FacesOnScreen
                    .FindAvatars()
                    .Select(avatar => Vector3.Transform(avatar.Owner.Position, avatarStage.WorldToLocal) with { Y = TopInGame })
                    .DefaultIfEmpty(),
            ];
        var helper = stage.CollabHelper!;
        var layout = helper.GetAvatarLayout();
        return
        [
            .. helper
                .Positions.TakeWhile((_, index) => index == 0 || !string.IsNullOrEmpty(layout.Get(index).PumloId))
                .Select((place, index) => place with { Y = TopOf(index == 0 ? helper.Owner : layout.Get(index).Moderator) }),
        ];

        float TopOf(AvatarModerator person) => UprightHeight.Measure(person.CharacterView)?.Top - avatarStage.Position.Y ?? UsualTop;
    }

    /// <summary>
    /// Side by side, as low and as near to the middle of the people as these leave them in sight. Further rows look over the first. What comments cover is
    /// taken last.
    /// </summary>
    private List<Vector3> FindTops(StageLens lens, Layout layout)
    {
        var picture = _scene.Picture;
        var halfWidth = layout.Size * HalfWidth;
        var unit = Canvas.ScaleInWindow(new(App.Screen.Width, App.Screen.Height), SmallestWindow) * picture.Height / App.Screen.Height;
        var buttons = picture.Max.X - WidthOfButtons * unit;
        var comments = picture.X + WidthOfComments * unit;
        // There they reach far up. In a narrow window they only cover what is on the floor.
        var isWide = comments < picture.Center.X;
        var people = _heads.ConvertAll(ToDepth);
        var middle = (people.Min(static person => person.X) + people.Max(static person => person.X)) / 2;
        var halfCup = layout.Size * HalfCup;
        var way = picture.Width - 2 * halfCup;
        var steps = (int)MathF.Ceiling(way / StepAcross);
        var places = Enumerable
            .Range(0, Math.Max(0, steps + 1))
            .Select(step => picture.X + halfCup + way * step / steps)
            .Where(x => !_scene.HasScrolls || Math.Abs(x) >= halfWidth + HalfScroll)
            .Select(x => new Vector2(x, FindTop(x)))
            .Where(top => top.Y <= HighestAt(top.X) && (layout.MayBeCovered || !isWide || !IsBehindComments(top)))
            .OrderBy(top => top.Y + Aside * Math.Abs(top.X - middle) + CostOfLeft(top));
        List<Vector2> row = [];
        foreach (var place in places)
            if (row.TrueForAll(other => Math.Abs(other.X - place.X) >= layout.Distance))
                row.Add(place);
        return
        [
            .. from index in Enumerable.Range(0, MaxRows)
            from top in row
            let height = top.Y + index * layout.Rise
            where index == 0 || height <= HighestAt(top.X)
            orderby IsBehindComments(top)
            select new Vector3(top.X, height, -Depth - index * DepthOfRows),
        ];

        // On the floor, or above whom it would be behind.
        float FindTop(float x)
        {
            var top = layout.Size * Height;
            foreach (var person in people)
            {
                var gap = Math.Abs(person.X - x) - halfWidth;
                if (gap < HalfHead * person.Z)
                    top = Math.Max(top, person.Y + layout.Seen);
                else if (gap < HalfBody * person.Z)
                    top = Math.Max(top, person.Y - HeightOfHead * person.Z + layout.Seen);
            }
            return top;
        }

        float HighestAt(float x) => picture.Max.Y - (x + halfWidth > buttons ? HeightOfButtons : HeightOfTitle) * picture.Height;

        float CostOfLeft(Vector2 top) =>
            IsBehindComments(top) ? BehindComments
            : top.X < middle ? PreferenceForRight
            : 0;

        bool IsBehindComments(Vector2 top) => top.X - halfWidth < comments && (isWide || top.Y <= layout.Size * Height);

        // Where the top of a head seems to be, that far behind it, and how much larger people seem there.
        Vector3 ToDepth(Vector3 head)
        {
            var near = lens.PictureAt(-head.Z);
            var scale = picture.Height / near.Height;
            return new Vector3(picture.X + (-head.X - near.X) * scale, picture.Y + (head.Y + MaxSway - near.Y) * scale, scale);
        }
    }

    /// <param name="Seen">From the upper edge down to where people hide it.</param>
    /// <param name="Distance">From one to the next.</param>
    /// <param name="Rise">How much higher a further row is.</param>
    /// <param name="MayBeCovered">Whether comments may cover some in a wide window, too.</param>
    private readonly record struct Layout(float Size, float Seen, float Distance, float Rise, bool MayBeCovered);
}
