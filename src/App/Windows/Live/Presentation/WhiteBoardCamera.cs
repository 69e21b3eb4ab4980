namespace Tesmira.Features;

/// <summary>Lowers the picture while a docked whiteboard would cover hair or hats.</summary>
public sealed class WhiteBoardCamera : Component
{
    /// <summary>In halves of the picture's height. Farther down, people would be behind the comments.</summary>
    private const float MaxLowering = 0.4f;

    /// <summary>Between the board and a hat, or a face and the comments, in halves of the picture's height.</summary>
    private const float Air = 0.03f;

    /// <summary>Seconds after which the picture has come two thirds of the way.</summary>
    private const float FollowTimeConstant = 0.3f;

    /// <summary>Who is behind the board at two looks hasn't only passed by.</summary>
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.5);

    [Authored(Count = 2)]
    private readonly List<WhiteBoardView> _boards = [];

    private Camera? _camera;

    /// <summary>Where the board was at the last look, and how far the picture had to be lowered for it.</summary>
    private (Rect Board, float Need) _seen;

    private float _goal;

    private WhiteBoardView? DockedBoard => _boards.Find(static board => board.IsDocked && board.IsShown);

    protected override void OnStart() => Observable.Interval(LookInterval).Subscribe(_ => Look()).AddTo(this);

    protected override void OnUpdate()
    {
        if (_camera != App.Scene.MainCamera)
        {
            Release();
            _camera = App.Scene.MainCamera;
            _seen = default;
            _goal = 0;
        }
        if (_camera == null)
            return;
        var goal = DockedBoard != null ? _goal : 0;
        _camera.Lowering = float.Lerp(_camera.Lowering, goal, 1 - MathF.Exp(-App.Time.Delta / FollowTimeConstant));
    }

    protected override void OnDestroy() => Release();

    private void Release()
    {
        if (_camera != null)
            _camera.Lowering = 0;
    }

    private void Look()
    {
        if (_camera == null || DockedBoard is not { } docked)
            return;
        var board = docked.Owner.Rect.OnScreen();
        var need = FindNeed(board, _camera.Lowering);
        // It doesn't follow those who nod, sit down or walk about.
        var least = board == _seen.Board ? _goal : 0;
        _goal = Math.Max(least, Math.Min(need, _seen.Need));
        _seen = (board, need);
    }

    /// <summary>
    /// How far the picture has to be lowered so that nobody's hair or hat is behind the board. Where that would bring a face behind the comments, the board may
    /// cover hair.
    /// </summary>
    private static float FindNeed(Rect board, float lowering)
    {
        var forHats = FindNeed(board, lowering, FacesOnScreen.FindInScene(withHats: true));
        Rect[] faces = [.. FacesOnScreen.FindInScene().Select(static face => FacesOnScreen.WithoutHair(face))];
        var rooms =
            from chat in App.Scene.GetAll<ChatUiToolKitLayerView>()
            let comments = chat.PlaceOnScreen
            where comments != null
            from face in faces
            where face.X < comments.Value.Max.X && face.Max.X > comments.Value.X
            select (face.Y - comments.Value.Max.Y) / App.Screen.Height * 2 + lowering - Air;
        return Math.Max(FindNeed(board, lowering, faces), Math.Min(rooms.DefaultIfEmpty(MaxLowering).Min(), forHats));
    }

    private static float FindNeed(Rect board, float lowering, IEnumerable<Rect> people)
    {
        var tops = from person in people where person.X < board.Max.X && person.Max.X > board.X select person.Max.Y;
        var covered = (tops.DefaultIfEmpty().Max() - board.Y) / App.Screen.Height * 2;
        return Math.Clamp(covered + Air + lowering, 0, MaxLowering);
    }
}
