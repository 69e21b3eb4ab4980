using Tesmira.Landmarks;

namespace Tesmira.Features;

/// <summary>The real videos that tools/clips brings, played as the camera.</summary>
internal static class Clips
{
    /// <summary>
    /// The first pictures of one, mirrored as the trackers see them. They are kept before anybody looks at them, since the clip plays on by
    /// the wall clock however long that takes.
    /// </summary>
    public static IReadOnlyList<Picture> Play(string name, int count)
    {
        using var feed = Open(name, 640, 480);
        var picture = new CameraFrame();
        var pictures = new List<Picture>();
        for (var i = 0; i < count; i++)
        {
            Assert.True(SpinWait.SpinUntil(() => feed.TryCopyNewest(picture), TimeSpan.FromMinutes(1)));
            pictures.Add(new Picture([.. picture.Pixels], picture.Width, picture.Height, Mirrored: true));
        }
        return pictures;
    }

    public static CameraFeed Open(string name, int width, int height)
    {
        App.CameraDevices.VideoFile = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, $"../clips/{name}.mp4"));
        Assert.True(File.Exists(App.CameraDevices.VideoFile), "Run tools/clips, as ./test does.");
        return App.CameraDevices.Open(App.CameraDevices.All[0], width, height, 30);
    }
}
