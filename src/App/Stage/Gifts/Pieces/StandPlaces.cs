namespace Tesmira.Features;

/// <summary>
/// Where stands are seen on the stage: beside everybody or, in a picture without room there, above the heads. It measures across the picture, from the
/// stage's middle to the right.
/// </summary>
public sealed class StandPlaces(CollabHelperService stage, LiveService live)
{
    /// <summary>Behind the back line.</summary>
    private const float Depth = 1;

    /// <summary>From here a name is small enough for the gap between the buttons and the heads.</summary>
    private const float DepthAboveHeads = 3.2f;

    /// <summary>The middle comes last: a scroll or a rainbow may hang there.</summary>
    private static readonly int[] SidesAboveHeads = [1, -1, 0];

    /// <summary>Where there is no room left, later ones stand in front: their senders are more likely still there.</summary>
    private const float StepForward = 0.05f;

    /// <summary>Half as wide as a board with a name, and as a person.</summary>
    private const float HalfWidth = 0.23f;
    private const float HalfBody = 0.22f;

    /// <summary>So much of a board may be behind somebody's arm. The name is still read.</summary>
    private const float MaxHidden = 0.12f;

    private const int MaxAtSide = 3;
    private const float DistanceInRow = 0.47f;
    private const float DistanceOfRows = 0.3f;

    /// <summary>Each row looks over the one before. This is how high the first one is, and how much higher the next.</summary>
    private const float Height = 1;
    private const float RiseOfRows = 0.4f;

    /// <summary>What buttons take at the picture's right edge and, with the live's title, at the upper one: parts of a narrow window's width.</summary>
    private const float WidthOfButtons = 0.15f;
    private const float HeightOfButtons = 0.338f;

    /// <summary>All stands share what has been found in a frame.</summary>
    private int _lookedAt = -1;

    /// <summary>What the columns were found for.</summary>
    private (Rect Picture, float Leftmost, float Rightmost, bool IsPlaying) _scene;

    /// <summary>Where the first row has room, in the order in which it fills.</summary>
    private List<float> _columns = [];

    /// <summary>The picture where stands show above the heads, and how many have room there side by side.</summary>
    private (Rect Picture, int Sides) _aboveHeads;

    private bool IsPlaying => live.PlayingLiveGameId > 0;

    /// <param name="height">How high the stand is.</param>
    /// <returns>On the stage, which faces the camera.</returns>
    public Vector3 Find(int slot, float height, SceneObject avatarStage)
    {
        if (_lookedAt != App.Time.FrameCount)
            Look(avatarStage);
        if (_columns.Count == 0)
            return FindAboveHeads(slot, height);
        var (row, column) = Math.DivRem(slot, _columns.Count);
        return new Vector3(-_columns[column], row == 0 ? 0 : Height + row * RiseOfRows - height, -Depth - row * DistanceOfRows);
    }

    private void Look(SceneObject avatarStage)
    {
        _lookedAt = App.Time.FrameCount;
        var lens = App.Scene.Get<StageLens>()!;
        var people = FindPeople(avatarStage).Select(static place => -place.X).DefaultIfEmpty().ToList();
        var scene = (lens.PictureAt(Depth), people.Min(), people.Max(), IsPlaying);
        if (scene != _scene)
        {
            _scene = scene;
            _columns = FindColumns(_scene.Picture.Height / lens.PictureAt(0).Height);
        }
        if (_columns.Count > 0)
            return;
        var isMiddleTaken = App.Scene.Get<GiftManager>()!.GetAllGiftControllers().Any(static gift => gift.HangsBehindOwner);
        _aboveHeads = (lens.PictureAt(DepthAboveHeads), SidesAboveHeads.Length - (isMiddleTaken ? 1 : 0));
    }

    /// <summary>Where people stand, or will when they have come to rest. Games line them up, some with avatars of their own.</summary>
    private IEnumerable<Vector3> FindPeople(SceneObject avatarStage) =>
        IsPlaying
            ? FacesOnScreen.FindAvatars().Select(avatar => Vector3.Transform(avatar.Owner.Position, avatarStage.WorldToLocal))
            : stage.CollabHelper!.Positions.Take(1 + live.CollabUsers.Count);

    /// <param name="perspective">How much farther from the middle people seem to be, so far before the stands.</param>
    private List<float> FindColumns(float perspective)
    {
        var (picture, leftmost, rightmost, isPlaying) = _scene;
        var body = HalfBody * perspective;
        var right = FindBeside(perspective * rightmost + body, picture.Max.X, WidthOfButtons * NarrowWidthOf(picture));
        var left = FindBeside(body - perspective * leftmost, -picture.X, 0).Select(static x => -x);
        // Comments cover the left side. Beside an owner alone they leave room there.
        return leftmost < rightmost ? [.. right, .. left] : [.. right.Concat(left).OrderBy(Math.Abs)];

        IEnumerable<float> FindBeside(float people, float edge, float buttons)
        {
            var first = people + HalfWidth;
            var last = edge - HalfWidth;
            // What a game shows is above the heads.
            if (!isPlaying && first > last + MaxHidden)
                return [];
            var others = Enumerable.Range(1, MaxAtSide - 1).Select(index => first + index * DistanceInRow).Where(x => x < last - buttons);
            return others.Prepend(Math.Min(first, last));
        }
    }

    private Vector3 FindAboveHeads(int slot, float height)
    {
        var (picture, sides) = _aboveHeads;
        var (row, column) = Math.DivRem(slot, sides);
        var x = picture.Center.X + SidesAboveHeads[column] * (picture.Width / 2 - HalfWidth);
        return new Vector3(-x, picture.Max.Y - HeightOfButtons * NarrowWidthOf(picture) - height, -DepthAboveHeads + row * StepForward);
    }

    private static float NarrowWidthOf(Rect picture) => picture.Height * App.Screen.ColumnWidth / App.Screen.Height;
}
