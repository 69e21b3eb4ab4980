using System.Diagnostics;
using Tesmira.Core;
using Tesmira.Features;
using Tesmira.Landmarks;

namespace Benchmarks;

/// <summary>What finding the face in one picture of the face clip costs; tools/clips fetches that. It may take 10 ms.</summary>
public class TrackingFace : Benchmark
{
    private FaceLandmarker _face = null!;
    private Picture[] _pictures = [];

    public static string Clip(string name) => Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, $"../clips/{name}.mp4"));

    public override void SetUp()
    {
        _face = new FaceLandmarker(LandmarkGraph.ModelFolder);
        _pictures = Record("face");
    }

    public override void BeforeFrame() => _ = _face.Find(Now(_pictures)) ?? throw new InvalidOperationException("The face is lost.");

    protected static Picture Now(Picture[] pictures) => pictures[App.Time.FrameCount % pictures.Length];

    protected Picture FacePicture => Now(_pictures);

    protected static Picture[] Record(string clip)
    {
        App.CameraDevices.VideoFile = Clip(clip);
        using var feed = App.CameraDevices.Open(App.CameraDevices.All[0], 1280, 720, 30);
        var picture = new CameraFrame();
        var pictures = new Picture[20];
        for (var i = 0; i < pictures.Length; i++)
            pictures[i] = SpinWait.SpinUntil(() => feed.TryCopyNewest(picture), TimeSpan.FromSeconds(10))
                ? new Picture([.. picture.Pixels], picture.Width, picture.Height, Mirrored: true)
                : throw new IOException($"{App.CameraDevices.VideoFile} does not play.");
        return pictures;
    }
}

/// <summary>The same with the body and two hands, for 25 ms. No clip shows all of them, so each hand has the hand clip to itself.</summary>
public sealed class TrackingFaceHandsAndPose : TrackingFace
{
    private PoseLandmarker _pose = null!;
    private HandLandmarker[] _hands = [];
    private Picture[] _handPictures = [];

    public override void SetUp()
    {
        base.SetUp();
        var folder = LandmarkGraph.ModelFolder;
        _pose = new PoseLandmarker(folder);
        _hands = [new(folder), new(folder)];
        _handPictures = Record("hand");
    }

    public override void BeforeFrame()
    {
        base.BeforeFrame();
        _pose.Find(FacePicture);
        foreach (var hand in _hands)
            hand.Find(Now(_handPictures), expected: 1);
    }
}

/// <summary>
/// The whole main thread at Home while the holistic tracker follows the clip. It may take 1 ms more than the case "home".
/// </summary>
public sealed class TrackingMainThread : Home
{
    public override TimeSpan Pause => TimeSpan.FromMilliseconds(15);

    public override void SetUp()
    {
        App.CameraDevices.VideoFile = TrackingFace.Clip("face");
        base.SetUp();
        Tesmira.Desktop.CameraQuestion.Allow(true);
        var tracker = App.Scene.Get<AvatarTracker>()!;
        var clock = Stopwatch.StartNew();
        while (!tracker.HasFace || !tracker.VrikMode.CurrentValue)
        {
            if (clock.Elapsed.TotalSeconds >= 60)
                throw new TimeoutException("No face is tracked.");
            AppHost.Current.Step();
            Thread.Sleep(Pause);
        }
    }
}
