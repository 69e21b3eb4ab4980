using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>Shows after a live how it went, until the user goes on in the view below.</summary>
internal sealed class LiveResults : HostScreen
{
    private const float SecondsToCount = 0.6f;

    [Authored]
    private readonly TextureImage _photo;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly TextGraphic _time;

    [Authored]
    private readonly TextGraphic _viewers;

    [Authored]
    private readonly TextGraphic _likes;

    [Authored]
    private readonly Button _doneButton;

    private ImageTexture? _shownPhoto;

    public override void Install()
    {
        On("LiveResultsView", "Open", heard => ShowAsync(heard.Text("mediaId"), heard.Text("imagePath")));
        On(_doneButton, Hide);
    }

    /// <summary>
    /// Hides at once that the view leaves the live. Whoever cannot learn how the live went is spared a page without numbers.
    /// </summary>
    private async Task ShowAsync(string mediaId, string photoFile)
    {
        try
        {
            ShowPhoto(photoFile == "" ? null : ImageTexture.Decode(File.ReadAllBytes(photoFile)));
            _title.Text = "";
            _time.Text = "";
            _viewers.Text = "";
            _likes.Text = "";
            Show();
            ShowNumbers(await Host.Servers.GetAsync<PastLive>($"lives/{mediaId}", Lifetime));
        }
        catch (Exception error) when (error is HttpRequestException or IOException)
        {
            App.Log.Warning($"The results of the live cannot be shown: {error.Message}");
            Hide();
        }
    }

    /// <summary>Without a photo the sky behind it shows.</summary>
    private void ShowPhoto(ImageTexture? photo)
    {
        if (_shownPhoto != null)
            _shownPhoto.Destroy();
        _shownPhoto = photo;
        _photo.Texture = photo;
        if (photo != null)
            _photo.Owner.Require<KeepAspect>().Ratio = (float)photo.Width / photo.Height;
    }

    private void ShowNumbers(PastLive live)
    {
        _title.Text = live.Title;
        var length = live.CloseTime - live.BeginTime;
        CountUp(_time, (int)length.TotalSeconds, static seconds => TimeSpan.FromSeconds(seconds).ToString(seconds < 3600 ? @"m\:ss" : @"h\:mm\:ss"));
        CountUp(_viewers, live.WatchCount, Localised);
        CountUp(_likes, live.Likes, Localised);
    }

    private static string Localised(int number) => number.ToString("N0", Localizer.Culture);

    private static void CountUp(TextGraphic text, int number, Func<int, string> format) =>
        Tween.Value(0, number, SecondsToCount, value => text.Text = format((int)value)).With(Ease.OutQuad).BoundTo(text);

    private sealed record PastLive(string Title, DateTimeOffset BeginTime, DateTimeOffset CloseTime, int WatchCount, int Likes);
}
