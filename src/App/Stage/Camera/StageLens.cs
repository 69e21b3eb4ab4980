namespace Tesmira.Features;

/// <summary>
/// Fits the subject into the <see cref="StageArea"/> of the open window. The camera stays where its preset has put it: only its field of view
/// and lens shift change. Where no window has such an area they are the usual ones, unless <see cref="OpenArea"/> is set.
/// </summary>
public sealed class StageLens : Component
{
    /// <summary>Seconds after which the view has come two thirds of the way to another one.</summary>
    private const float FollowTimeConstant = 0.09f;

    /// <summary>The widest field of view, as the tangent of half its angle. A wider one would distort a face near the camera.</summary>
    private const float MaxSlope = 0.72f;

    /// <summary>How much farther than a group's faces and shoulders their arms reach, at both sides together. A panel beside them leaves them free.</summary>
    private const float ArmsOfGroup = 0.25f;

    /// <summary>How many frames may pass between two windows, during which there is no area.</summary>
    private const int FramesBetweenWindows = 6;

    /// <summary>People jump and dance. The picture follows only heads that stay elsewhere for so long.</summary>
    private const float MaxSway = 0.06f;
    private const float SecondsToRest = 1;
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.2);

    /// <summary>The proportions for which the usual lens is made.</summary>
    private const float UsualAspect = 9f / 16;

    [Authored]
    private readonly CameraZoomer _cameraZoomer;

    private readonly Stillness _stillness = new(MaxSway);
    private Camera? _camera;
    private float _defaultFieldOfView;
    private View? _view;

    /// <summary>What will be seen once the picture rests. Null while a game or a world moves the camera.</summary>
    private View? _goal;

    private int _framesWithoutArea;

    /// <summary>Of all on stage, where these have come to rest. Null until then.</summary>
    private float? _lowestChin;
    private float? _highestHat;

    /// <summary>What the window's area should show; null for the usual lens.</summary>
    public StageSubject? Subject
    {
        get;
        set
        {
            field = value;
            // The camera may have moved to another preset, and this frame may be drawn before the next update.
            if (value is not null && _view is { } view && !KeepsWidth)
                Show(view);
        }
    }

    /// <summary>How many times higher the picture is that shows the usual width; 1 in windows that are not narrower than usual.</summary>
    public static float Tallness => Math.Max(1, UsualAspect * App.Screen.Height / App.Screen.Width);

    /// <summary>How many times wider the picture is than usual; 1 in windows that are not wider.</summary>
    public static float Wideness => Math.Max(1, App.Screen.Width / (UsualAspect * App.Screen.Height));

    /// <summary>Whether the usual lens shows the same width in a narrower window too, for a row of people. The subject waits until they disband.</summary>
    public bool KeepsWidth { get; set; }

    /// <summary>The area for the subject while no window covers the stage, in fractions of the screen.</summary>
    public Rect? OpenArea { get; set; }

    /// <summary>What comments and title leave free of the same picture, for the faces of a group. Null where they lie beside people.</summary>
    public Rect? FaceArea { get; set; }

    /// <summary>
    /// The camera's distance from the avatar, as a part of that at its preset, where views are measured. From nearer, where the user has zoomed to,
    /// the same lens shows less.
    /// </summary>
    private float RelativeDistance =>
        (CameraZoomer.AvatarZ - _camera!.Owner.LocalPosition.Z) / (CameraZoomer.AvatarZ - _cameraZoomer.PresetView.Place.Z);

    protected override int LateOrder => 40;

    /// <summary>
    /// What the picture shows this far behind the avatar, up to a panel at its right edge. Wherever the user has zoomed to, it is that of the preset.
    /// </summary>
    public Rect PictureAt(float behindAvatar)
    {
        var (eye, view, rise) = _goal is { } goal
            ? (_cameraZoomer.PresetView.Place, goal, _cameraZoomer.HeightOverPreset)
            : (_camera!.Owner.LocalPosition, ViewOfCamera(), 0);
        var scale = 1 + behindAvatar / (CameraZoomer.AvatarZ - eye.Z);
        var center = eye.AsVector2() + scale * (view.Center - eye.AsVector2());
        var metresPerPixel = scale * view.Height / App.Screen.Height;
        var corner = center - new Vector2(App.Screen.Width, App.Screen.Height) / 2 * metresPerPixel;
        return new Rect(corner.X, corner.Y + rise, StageArea.SidePanelLeft * metresPerPixel, App.Screen.Height * metresPerPixel);
    }

    protected override void OnStart() =>
        Observable.Interval(LookInterval).Where(_ => Subject is { IsGroup: true }).Subscribe(_ => LookAtHeads()).AddTo(this);

    protected override void OnLate()
    {
        if (_camera == null)
        {
            _camera = App.Scene.MainCamera;
            if (_camera == null)
                return;
            _defaultFieldOfView = _camera.FieldOfView;
        }
        _goal = null;
        if (KeepsWidth)
        {
            ShowWholeWidth();
            return;
        }
        // There is no subject in worlds and games that have a camera of their own.
        if (Subject is not { } subject)
        {
            Release();
            return;
        }
        if (subject.TopBesidePanel is { } top && StageArea.SidePanelLeft < App.Screen.Width)
            subject = subject.UpTo(top);
        var usual = DefaultView();
        // From nearer, a group that stands beside the middle of the picture is farther from it.
        if (subject.IsGroup)
            subject = subject with { Center = subject.Center with { X = float.Lerp(usual.Center.X, subject.Center.X, 1 / RelativeDistance) } };
        var open = LeaveFacesFree(
            LeaveArmsFree(OpenArea is { } free ? Fit(subject, KeepInPicture(OnScreen(free), subject)) : usual, subject),
            subject
        );
        var goal = open;
        var width = subject.Size.X + (subject.IsGroup ? ArmsOfGroup : 0);
        if (FindArea(subject, width / open.Height * App.Screen.Height) is var (area, onlyMoves))
        {
            // Above a sheet, what stands behind people has its room, too. Above a gacha, one rather sees the clothes.
            if (onlyMoves && subject.IsGroup && StageArea.SidePanelLeft >= App.Screen.Width)
            {
                subject = WithHats(subject);
                if (OpenArea is { } whole)
                    area = area with { Height = whole.Max.Y * area.Height };
            }
            goal = LeaveArmsFree(Fit(subject, area), subject);
            if (onlyMoves && goal.Height < open.Height)
                goal = MoveAside(open, subject, area);
            else if (onlyMoves && StageArea.SidePanelLeft < App.Screen.Width)
                goal = KeepHeads(goal, open, subject);
            if (subject.IsGroup && StageArea.BesidePanel is not null)
                goal = KeepGroup(goal, usual, subject, area);
            _framesWithoutArea = 0;
        }
        else if (_view is { } last && _framesWithoutArea++ < FramesBetweenWindows)
            goal = last;
        // What stands behind people stays there while a sheet covers the lower part.
        _goal = StageArea.SidePanelLeft < App.Screen.Width ? goal : open;
        var part = App.Scene.Get<StageArea>() is { IsPicture: true } ? 1 : 1 - MathF.Exp(-App.Time.Delta / FollowTimeConstant);
        var view = (_view ?? usual).Towards(goal, part);
        if (goal == usual && view.IsNear(usual))
        {
            Release();
            return;
        }
        _view = view;
        Show(view);
    }

    protected override void OnDestroy()
    {
        if (_camera != null)
            Release();
    }

    private void Release()
    {
        if (_view is not null)
            SetLens(_defaultFieldOfView, Vector2.Zero);
        _view = null;
    }

    private void ShowWholeWidth()
    {
        var slope = Tallness * MathF.Tan(float.DegreesToRadians(_defaultFieldOfView) / 2);
        var aside = float.Lerp(_camera!.LensShift.X, FindAsideForRow(), 1 - MathF.Exp(-App.Time.Delta / FollowTimeConstant));
        SetLens(float.RadiansToDegrees(2 * MathF.Atan(slope)), new Vector2(aside, 0));
        // When the camera is back at its preset, the next view begins with the same picture.
        _view = ViewOfCamera();
    }

    /// <summary>How far the picture moves so that a panel at its right edge hides nobody, in halves of its width.</summary>
    private float FindAsideForRow()
    {
        var end = StageArea.SidePanelLeft;
        if (end >= App.Screen.Width)
            return 0;
        var right = FacesOnScreen
            .FindAvatars()
            .Select(avatar => _camera!.ToScreen(avatar.Owner.Position + FacesOnScreen.HalfBody * Vector3.UnitX).X)
            .DefaultIfEmpty()
            .Max();
        return Math.Min(0, 2 * (end - right) / App.Screen.Width + _camera!.LensShift.X);
    }

    private View ViewOfCamera()
    {
        var place = _camera!.Owner.LocalPosition;
        var slope = MathF.Tan(float.DegreesToRadians(_camera.FieldOfView) / 2);
        var height = 2 * slope * (CameraZoomer.AvatarZ - place.Z);
        var aside = _camera.LensShift.X * height * App.Screen.Width / App.Screen.Height / 2;
        return new View(new Vector2(place.X - aside, place.Y), height);
    }

    /// <param name="width">Of the subject, as large as it is without a panel.</param>
    private (Rect Area, bool OnlyMoves)? FindArea(StageSubject subject, float width)
    {
        // Before its first layout an area has no size, nor while its panel covers the avatar anyway: then that of the window behind it counts.
        foreach (var marked in App.Scene.GetAll<StageArea>())
            if (marked.OnScreen(subject.IsGroup || marked.OnlyMoves ? width : 0) is { Width: > 0, Height: > 0 } area)
                return (area, marked.OnlyMoves);
        return null;
    }

    private static Rect OnScreen(Rect part) =>
        new(part.X * App.Screen.Width, part.Y * App.Screen.Height, part.Width * App.Screen.Width, part.Height * App.Screen.Height);

    /// <summary>What the camera shows at its preset with the usual field of view.</summary>
    private View DefaultView()
    {
        var (place, tilt) = _cameraZoomer.PresetView;
        var forward = Vector3.Transform(Vector3.UnitZ, Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(tilt)));
        var distance = (CameraZoomer.AvatarZ - place.Z) / forward.Z;
        return new View((place + forward * distance).AsVector2(), 2 * distance * MathF.Tan(float.DegreesToRadians(_defaultFieldOfView) / 2));
    }

    /// <summary>What the whole screen has to show so that the subject fills the area.</summary>
    private View Fit(StageSubject subject, Rect area)
    {
        var screen = new Vector2(App.Screen.Width, App.Screen.Height);
        var widest = 2 * MaxSlope * (CameraZoomer.AvatarZ - _cameraZoomer.PresetView.Place.Z) / screen.Y;
        var metresPerPixel = Math.Min(widest, Math.Max(subject.Size.X / area.Width, subject.Size.Y / area.Height));

        // If the subject is too high for the area, its upper part is shown, with the face.
        var tooHigh = Math.Max(0, subject.Size.Y - area.Height * metresPerPixel);
        var middle = subject.Center + new Vector2(0, tooHigh / 2);
        return new View(middle + (screen / 2 - area.Center) * metresPerPixel, screen.Y * metresPerPixel);
    }

    /// <summary>The area, nearer to the middle of the picture if a group to which the user has zoomed in would reach beyond the edge.</summary>
    private Rect KeepInPicture(Rect area, StageSubject subject)
    {
        var aside = area.Center.X - App.Screen.Width / 2f;
        if (!subject.IsGroup || aside <= 0)
            return area;
        var width = (subject.Size.X + ArmsOfGroup) / Fit(subject, area).Height * App.Screen.Height / RelativeDistance;
        return area with { X = area.X - Math.Clamp(area.Center.X + width / 2 - App.Screen.Width, 0, aside) };
    }

    /// <summary>
    /// Widens the view of a window that is narrower than usual until it shows a group with their arms, at most until it shows the usual width.
    /// </summary>
    private static View LeaveArmsFree(View view, StageSubject subject)
    {
        var width = view.Height * App.Screen.Width / App.Screen.Height;
        var wider = Math.Min(Tallness, (subject.Size.X + ArmsOfGroup) / width);
        return subject.IsGroup && wider > 1 ? KeepHeads(view with { Height = wider * view.Height }, view, subject) : view;
    }

    /// <summary>Lowers the view until comments cover nobody's face, and widens it if the title would then cover hats.</summary>
    private View LeaveFacesFree(View view, StageSubject subject)
    {
        if (!subject.IsGroup || FaceArea is not { } free || _lowestChin is not { } chin || _highestHat is not { } hat)
            return view;
        if (view.Center.Y <= FindMiddle(view.Height))
            return view;
        var height = Math.Max(view.Height, (hat - chin) / free.Height);
        return new View(view.Center with { Y = FindMiddle(height) }, height);

        // With the lowest chin right above the comments.
        float FindMiddle(float height) => chin - _cameraZoomer.HeightOverPreset + (0.5f - free.Y) * height;
    }

    /// <summary>A guest may be much taller than the owner.</summary>
    private StageSubject WithHats(StageSubject subject) =>
        _highestHat is { } hat ? subject.UpTo(Math.Max(subject.Top, hat - _cameraZoomer.HeightOverPreset)) : subject;

    private void LookAtHeads()
    {
        var heads = FacesOnScreen
            .FindAvatars()
            .Where(static avatar => avatar.AvatarType != AvatarType.Other)
            .Select(static avatar => UprightHeight.Measure(avatar.CharacterView)!.Value)
            .ToList();
        if (heads.Count == 0)
            return;
        var chin = heads.Min(static head => head.Chin);
        var hat = heads.Max(static head => head.Top);
        if (_stillness.Look([new Vector3(0, chin, hat)]) <= SecondsToRest || (IsNear(chin, _lowestChin) && IsNear(hat, _highestHat)))
            return;
        _lowestChin = chin;
        _highestHat = hat;

        static bool IsNear(float height, float? former) => Math.Abs(height - former ?? float.MaxValue) < MaxSway;
    }

    /// <summary>The view, moved sideways until the subject is in the middle of the area.</summary>
    private static View MoveAside(View open, StageSubject subject, Rect area)
    {
        var metresPerPixel = open.Height / App.Screen.Height;
        var middle = subject.Center.X + (App.Screen.Width / 2f - area.Center.X) * metresPerPixel;
        return open with { Center = open.Center with { X = middle } };
    }

    /// <summary>The wider view, in which heads stay as high in the picture as they were. In its middle, they would have an empty sky above them.</summary>
    private static View KeepHeads(View wider, View open, StageSubject subject)
    {
        var top = subject.Top;
        return wider with { Center = wider.Center with { Y = top - (top - open.Center.Y) / open.Height * wider.Height } };
    }

    /// <summary>Widens the view until the area shows as much of the group as the whole screen does without the panel.</summary>
    private View KeepGroup(View goal, View usual, StageSubject subject, Rect area)
    {
        var width = Math.Min(subject.Size.X / RelativeDistance, usual.Height * App.Screen.Width / App.Screen.Height);
        var wider = Math.Max(1, width / area.Width * App.Screen.Height / goal.Height);
        // The lens stays shifted by the same part of the picture, so that the group stays in the middle of the area.
        return MoveAside(new View(usual.Center + (goal.Center - usual.Center) * wider, goal.Height * wider), subject, area);
    }

    private void Show(View view)
    {
        var (place, tilt) = _cameraZoomer.PresetView;
        var toView = Vector3.Transform(
            new Vector3(view.Center, CameraZoomer.AvatarZ) - place,
            Quaternion.Conjugate(Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(tilt)))
        );
        var slope = view.Height / 2 / toView.Z;
        var aspect = (float)App.Screen.Width / App.Screen.Height;
        SetLens(float.RadiansToDegrees(2 * MathF.Atan(slope)), -new Vector2(toView.X / aspect, toView.Y) / (toView.Z * slope));
    }

    private void SetLens(float angle, Vector2 shift)
    {
        _camera!.FieldOfView = angle;
        _camera.LensShift = shift;
    }

    /// <param name="Center">Where the middle of the screen looks, at the avatar's distance.</param>
    /// <param name="Height">How many metres the screen shows there.</param>
    private readonly record struct View(Vector2 Center, float Height)
    {
        private const float Tolerance = 0.002f;

        public View Towards(View goal, float part) => new(Vector2.Lerp(Center, goal.Center, part), float.Lerp(Height, goal.Height, part));

        public bool IsNear(View other) => Vector2.Distance(Center, other.Center) + MathF.Abs(Height - other.Height) < Tolerance;
    }
}
