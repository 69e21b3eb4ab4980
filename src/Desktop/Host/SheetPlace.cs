namespace Tesmira.Desktop;

/// <summary>A sheet of the host stands beside the scene, at the right. Over a page, which has no scene, it stands in the middle.</summary>
internal sealed class SheetPlace : Component
{
    /// <summary>How wide it may become there, for a sheet that is full of cards or pictures.</summary>
    [Authored]
    private readonly float _widthOverPage = 375;

    private float _widthBesideScene;

    /// <summary>Whether sheets open over the front page, or over a page of the view such as a form.</summary>
    public static bool IsOverPage => !HostApp.IsViewOpen || App.Scene.Get<PageGround>() != null;

    protected override void OnCreate() => _widthBesideScene = Owner.Rect.MaxWidth;

    protected override void OnEnable()
    {
        Owner.Rect.Pivot = new Vector2(IsOverPage ? 0.5f : 1, 0);
        Owner.Rect.MaxWidth = IsOverPage ? _widthOverPage : _widthBesideScene;
    }
}
