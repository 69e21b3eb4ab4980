namespace Tesmira.Features;

/// <summary>
/// Where stands are seen on the stage, always with the whole name: on the floor beside everybody or, in a picture without room there, behind people,
/// with the boards over shoulders and heads. It measures across the picture, from the stage's middle to the right.
/// </summary>
public sealed class StandPlaces(CollabHelperService stage, LiveService live)
{
    /// <summary>Behind the back line.</summary>
    private const float Depth = 1;

    /// <summary>Half as wide as a board with a name, and how high that is.</summary>
    private const float HalfWidth = 0.215f;
    private const float HeightOfBoard = 0.2f;

    /// <summary>Half as wide as a person whose arms hang down, and as a head with its hair.</summary>
    private const float HalfBody = 0.27f;
    private const float HalfHead = 0.2f;

    /// <summary>Scrolls hang in the middle, before the boards.</summary>
    private const float HalfScroll = 0.13f;

    /// <summary>From the top of a head down to where a board beside it begins. Farther down, comments would cover the name.</summary>
    private const float HeightOfHead = 0.6f;

    /// <summary>How high a head reaches that has not loaded yet.</summary>
    private const float UsualTop = 1.5f;

    /// <summary>Heads that move less than this don't move a stand.</summary>
    private const float MaxSway = 0.06f;

    /// <summary>Farther up, they would reach into a name over them.</summary>
    private const float MaxRise = 0.02f;

    /// <summary>Who jumps or bows is back after fewer seconds. Stands don't follow that.</summary>
    private const float MaxSecondsAway = 2;

    /// <summary>Until the head of somebody who has just loaded is at its place. Stands make way at once.</summary>
    private const float SecondsToArrive = 3;

    private const int MaxAtSide = 3;
    private const float DistanceInRow = 0.5f;
    private const int MaxRows = 3;

    /// <summary>All rows stand before the wall of a game.</summary>
    private const float DepthOfRows = 0.07f;

    /// <summary>Each row looks over the one before. This is how high the first one is, and how much higher the next.</summary>
    private const float Height = 1;
    private const float RiseOfRows = 0.4f;

    /// <summary>From board to board where only names have room, neither flowers nor gaps between them.</summary>
    private const float DistanceOfNames = 0.46f;
    private const float RiseOfNames = 0.22f;

    /// <summary>What buttons take at the picture's right edge: a part of a narrow window's width.</summary>
    private const float WidthOfButtons = 0.15f;

    /// <summary>What the title takes at the upper edge, and farther down the buttons at the right: parts of the picture's height.</summary>
    private const float HeightOfTitle = 0.14f;
    private const float HeightOfButtons = 0.18f;

    /// <summary>Between two places that are looked at.</summary>
    private const float StepAcross = 0.02f;

    /// <summary>How much lower a place has to be to be better than one that is nearer to the middle: a part of the distance.</summary>
    private const float Aside = 0.8f;

    /// <summary>In metres. A picture whose middle is so far from that of the last one is another view.</summary>
    private const float MinCut = 0.2f;

    /// <summary>Behind people, boards become smaller until all have room. The name on a smaller one than the last is hard to read.</summary>
    private static readonly float[] Sizes = [1, 0.85f, 0.7f, 0.6f];

    /// <summary>All stands share what has been found. To measure all heads takes time.</summary>
    private const int FramesBetweenLooks = 10;
    private int _lookedAt;

    /// <summary>How many stands there are, as far as they have asked since the last look.</summary>
    private int _stands;

    /// <summary>What the places were found for.</summary>
    private (Rect Picture, int Stands, bool IsPlaying) _scene;
    private List<Vector3> _heads = [];

    /// <summary>When the heads were last seen there.</summary>
    private double _headsSeenAt;

    /// <summary>When somebody last came, left or was still loading.</summary>
    private double _arrivedAt;

    /// <summary>Where the first row has room, in the order in which it fills.</summary>
    private List<float> _columns = [];

    /// <summary>The lower edges of boards behind people, if there is no room beside them.</summary>
    private List<Vector3> _behind = [];

    private float _size = 1;

    /// <summary>The frame in which the view last changed at once, and with it the places of all stands.</summary>
    public int CutAt { get; private set; }

    private bool IsPlaying => live.PlayingLiveGameId > 0;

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
        var (layer, index) = Math.DivRem(slot, _behind.Count > 0 ? _behind.Count : MaxRows * _columns.Count);
        var nearer = layer * StepAcross;
        if (_behind.Count > 0)
        {
            var board = _behind[index];
            return (new Vector3(-board.X, board.Y + _size * (HeightOfBoard - height), board.Z + nearer), _size);
        }
        var (row, column) = Math.DivRem(index, _columns.Count);
        var rise = row == 0 ? 0 : Height + row * RiseOfRows - height;
        return (new Vector3(-_columns[column], _size * rise, nearer - Depth - row * DepthOfRows), _size);
    }

    private void Look(SceneObject avatarStage)
    {
        _lookedAt = App.Time.FrameCount;
        var lens = App.Scene.Get<StageLens>()!;
        var heads = FindHeads(avatarStage);
        var scene = (lens.PictureAt(Depth), _stands, IsPlaying);
        _stands = 0;
        if (heads.Count != _heads.Count || _heads.Exists(static head => head.Y == UsualTop))
            _arrivedAt = App.Time.Now;
        else if (scene == _scene)
        {
            var areThere = heads
                .Zip(_heads)
                .All(static pair => Vector3.Distance(pair.First, pair.Second) < MaxSway && pair.First.Y - pair.Second.Y < MaxRise);
            if (areThere)
                _headsSeenAt = App.Time.Now;
            var mayComeBack = App.Time.Now - _arrivedAt > SecondsToArrive && App.Time.Now - _headsSeenAt < MaxSecondsAway;
            if (areThere || mayComeBack)
                return;
        }
        _headsSeenAt = App.Time.Now;
        _scene = scene;
        _heads = heads;
        _size = 1;
        _behind = [];
        _columns = FindColumns(lens, mayHide: false);
        if (_columns.Count > 0)
            return;
        // What a game shows is above the heads.
        if (!IsPlaying && ((_heads.Count == 1 && FitBehind(lens, overHeads: false)) || FitBehind(lens, overHeads: true) || _behind.Count > 0))
            return;
        _size = Sizes[^1];
        _columns = FindColumns(lens, mayHide: true);
    }

    /// <summary>Whether all stands have room. If not, it has found the most places that there are.</summary>
    private bool FitBehind(StageLens lens, bool overHeads)
    {
        foreach (var size in Sizes)
        {
            _size = size;
            _behind = FindBehind(lens, overHeads);
            if (_behind.Count >= _scene.Stands)
                return true;
        }
        if (overHeads)
            _behind = FindBehind(lens, overHeads, DistanceOfNames, RiseOfNames);
        return _behind.Count >= _scene.Stands;
    }

    /// <summary>
    /// The tops of the heads, where people stand or will when they have come to rest. Games line them up, some with avatars of their own.
    /// </summary>
    private List<Vector3> FindHeads(SceneObject avatarStage)
    {
        if (IsPlaying)
            return
            [
                .. FacesOnScreen.FindAvatars().Select(avatar => Vector3.Transform(avatar.Owner.Position, avatarStage.WorldToLocal)).DefaultIfEmpty(),
            ];
        var helper = stage.CollabHelper!;
        var layout = helper.GetAvatarLayout();
        return
        [
            .. helper
                .Positions.TakeWhile((_, index) => index == 0 || !string.IsNullOrEmpty(layout.Get(index).PumloId))
                .Select((place, index) => place with { Y = TopOf(layout.Get(index).Moderator) }),
        ];

        float TopOf(AvatarModerator person) => person.CharacterView.GetTopOfHeadwear() is { } top ? top - avatarStage.Position.Y : UsualTop;
    }

    /// <param name="mayHide">Whether a side counts where people hide a part of the board.</param>
    private List<float> FindColumns(StageLens lens, bool mayHide)
    {
        var leftmost = _heads.Min(static head => -head.X);
        var rightmost = _heads.Max(static head => -head.X);
        var picture = lens.PictureAt(Depth);
        // How much farther from the middle people seem to be, so far before the stands.
        var perspective = picture.Height / lens.PictureAt(0).Height;
        var body = HalfBody * perspective;
        var halfWidth = _size * HalfWidth;
        var right = FindBeside(perspective * rightmost + body, picture.Max.X, WidthOfButtons * NarrowWidthOf(picture));
        var left = FindBeside(body - perspective * leftmost, -picture.X, 0).Select(static x => -x);
        // Comments cover the left side. Beside an owner alone they leave room there.
        return leftmost < rightmost ? [.. right, .. left] : [.. right.Concat(left).OrderBy(Math.Abs)];

        IEnumerable<float> FindBeside(float people, float edge, float buttons)
        {
            var first = people + halfWidth;
            var last = edge - halfWidth;
            if (first > last)
                return mayHide ? [(people + edge) / 2] : []; // the name is in the middle of the board
            return Enumerable
                .Range(1, MaxAtSide - 1)
                .Select(index => first + index * _size * DistanceInRow)
                .Where(x => x < last - buttons)
                .Prepend(first);
        }
    }

    /// <summary>
    /// Side by side, as low and as near to the middle of the people as the heads leave them whole. Further rows look over the first, up to the title.
    /// </summary>
    private List<Vector3> FindBehind(StageLens lens, bool overHeads, float distance = DistanceInRow, float rise = RiseOfRows)
    {
        var picture = lens.PictureAt(Depth);
        var halfWidth = _size * HalfWidth;
        var buttons = picture.Max.X - WidthOfButtons * NarrowWidthOf(picture);
        var heads = _heads.ConvertAll(ToDepth);
        var middle = (heads.Min(static head => head.X) + heads.Max(static head => head.X)) / 2;
        var shoulders = heads.Min(static head => head.Y) - HeightOfHead;
        var steps = (int)((picture.Width - 2 * halfWidth) / StepAcross);
        var free = Enumerable
            .Range(1, Math.Max(0, steps - 1)) // the name is a little wider than its board
            .Select(step => picture.Center.X + (step - steps / 2f) * StepAcross)
            .Where(x => Math.Abs(x) >= halfWidth + HalfScroll)
            .Select(x => new Vector2(
                x,
                heads.Where(head => Math.Abs(head.X - x) < halfWidth + head.Z).Max(static head => (float?)head.Y) ?? shoulders
            ))
            .Where(board => board.Y <= (overHeads ? HighestAt(board.X) : shoulders))
            // Comments cover the left side.
            .OrderBy(board => board.Y + Aside * Math.Abs(board.X - middle) + (board.X < middle ? StepAcross : 0));
        List<Vector2> boards = [];
        foreach (var board in free)
            if (boards.TrueForAll(other => Math.Abs(other.X - board.X) >= _size * distance))
                boards.Add(board);
        return
        [
            .. from row in Enumerable.Range(0, MaxRows)
            from board in boards
            let height = board.Y + row * _size * rise
            where row == 0 || height <= HighestAt(board.X)
            select new Vector3(board, -Depth - row * DepthOfRows) with
            {
                Y = height,
            },
        ];

        float HighestAt(float x)
        {
            var covered = x + halfWidth > buttons ? HeightOfButtons : HeightOfTitle;
            return picture.Max.Y - covered * picture.Height - _size * HeightOfBoard;
        }

        // Where the top of a head seems to be, that far behind it, and half its width there.
        Vector3 ToDepth(Vector3 head)
        {
            var near = lens.PictureAt(-head.Z);
            var scale = picture.Height / near.Height;
            return new Vector3(picture.X + (-head.X - near.X) * scale, picture.Y + (head.Y - near.Y) * scale, HalfHead * scale);
        }
    }

    private static float NarrowWidthOf(Rect picture) => picture.Height * App.Screen.ColumnWidth / App.Screen.Height;
}
