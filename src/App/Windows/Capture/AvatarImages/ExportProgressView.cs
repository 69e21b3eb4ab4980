namespace Tesmira.Features;

/// <summary>A progress bar with a percentage, for the windows in which images of the avatar are made.</summary>
public sealed class ExportProgressView : Component, IShowsWait
{
    [Authored]
    private readonly TextGraphic _progressText;

    [Authored("Fill")]
    private readonly SceneObject _progressMask;

    private float _fullWidth;

    public void ChangeProgress(double progress)
    {
        _progressText.Text = Localizer.FormatPercent(progress);
        _progressMask.Rect.SizeDelta = _progressMask.Rect.SizeDelta with { X = _fullWidth * (float)progress };
    }

    protected override void OnCreate()
    {
        _fullWidth = _progressMask.Rect.SizeDelta.X;
        ChangeProgress(0);
    }
}
