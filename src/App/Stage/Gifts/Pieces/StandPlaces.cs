namespace Tesmira.Features;

/// <summary>
/// Where stands are seen on the stage: on the floor beside everybody. In a picture without room there they stand farther back, where they are smaller,
/// and somebody may hide a part. It measures across the picture, from the stage's middle to the right.
/// </summary>
public sealed class StandPlaces(CollabHelperService stage, LiveService live)
{
    /// <summary>Behind the back line.</summary>
    private const float Depth = 1;

    /// <summary>Just before the floor's far edge.</summary>
    private const float DepthAtEdge = 1.7f;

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

    /// <summary>What buttons take at the picture's right edge: a part of a narrow window's width.</summary>
    private const float WidthOfButtons = 0.15f;

    /// <summary>All stands share what has been found in a frame.</summary>
    private int _lookedAt = -1;

    /// <summary>What the columns were found for.</summary>
    private (Rect Picture, float Leftmost, float Rightmost, bool IsPlaying) _scene;

    /// <summary>Where the first row has room, in the order in which it fills.</summary>
    private List<float> _columns = [];

    private float _depth;

    private bool IsPlaying => live.PlayingLiveGameId > 0;

    /// <param name="height">How high the stand is.</param>
    /// <returns>On the stage, which faces the camera.</returns>
    public Vector3 Find(int slot, float height, SceneObject avatarStage)
    {
        if (_lookedAt != App.Time.FrameCount)
            Look(avatarStage);
        var (row, column) = Math.DivRem(slot, _columns.Count);
        return new Vector3(-_columns[column], row == 0 ? 0 : Height + row * RiseOfRows - height, -_depth - row * DistanceOfRows);
    }

    private void Look(SceneObject avatarStage)
    {
        _lookedAt = App.Time.FrameCount;
        var lens = App.Scene.Get<StageLens>()!;
        var people = FindPeople(avatarStage).Select(static place => -place.X).DefaultIfEmpty().ToList();
        var scene = (lens.PictureAt(Depth), people.Min(), people.Max(), IsPlaying);
        if (scene == _scene)
            return;
        _scene = scene;
        _depth = Depth;
        // What a game shows is above the heads.
        _columns = FindColumns(lens, mayHide: IsPlaying);
        if (_columns.Count > 0)
            return;
        _depth = DepthAtEdge;
        _columns = FindColumns(lens, mayHide: true);
    }

    /// <summary>Where people stand, or will when they have come to rest. Games line them up, some with avatars of their own.</summary>
    private IEnumerable<Vector3> FindPeople(SceneObject avatarStage) =>
        IsPlaying
            ? FacesOnScreen.FindAvatars().Select(avatar => Vector3.Transform(avatar.Owner.Position, avatarStage.WorldToLocal))
            : stage.CollabHelper!.Positions.Take(1 + live.CollabUsers.Count);

    /// <param name="mayHide">Whether a side counts where people hide more than <see cref="MaxHidden"/>.</param>
    private List<float> FindColumns(StageLens lens, bool mayHide)
    {
        var (_, leftmost, rightmost, _) = _scene;
        var picture = lens.PictureAt(_depth);
        // How much farther from the middle people seem to be, so far before the stands.
        var perspective = picture.Height / lens.PictureAt(0).Height;
        var body = HalfBody * perspective;
        var right = FindBeside(perspective * rightmost + body, picture.Max.X, WidthOfButtons * NarrowWidthOf(picture));
        var left = FindBeside(body - perspective * leftmost, -picture.X, 0).Select(static x => -x);
        // Comments cover the left side. Beside an owner alone they leave room there.
        return leftmost < rightmost ? [.. right, .. left] : [.. right.Concat(left).OrderBy(Math.Abs)];

        IEnumerable<float> FindBeside(float people, float edge, float buttons)
        {
            var first = people + HalfWidth;
            var last = edge - HalfWidth;
            var isHidden = first > last + MaxHidden;
            if (isHidden && !mayHide)
                return [];
            // The name is in the middle of the board, so that is what shows in a narrow gap.
            if (isHidden && people < edge)
                return [(people + edge) / 2];
            var others = Enumerable.Range(1, MaxAtSide - 1).Select(index => first + index * DistanceInRow).Where(x => x < last - buttons);
            return others.Prepend(Math.Min(first, last));
        }
    }

    private static float NarrowWidthOf(Rect picture) => picture.Height * App.Screen.ColumnWidth / App.Screen.Height;
}
