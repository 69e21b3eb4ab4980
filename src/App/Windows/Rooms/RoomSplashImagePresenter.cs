/*
 * Loads a list of file names, picks one and downloads that picture whenever the component is
 * enabled. Disabling cancels the load and destroys the texture, so each appearance starts empty
 * and picks anew.
 */
namespace Tesmira.Features;

/// <summary>Shows one of the server's images, chosen at random each time it appears.</summary>
public sealed class RoomSplashImagePresenter : Component
{
    [Authored]
    private readonly TextureImage _image;

    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly CarouselRepository _carouselRepository;

    [Inject]
    private readonly NetworkImageRepository _imageRepository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    private CancellationTokenSource? _loading;

    protected override void OnEnable() => LoadAsync(CancellationTokenSourceHelper.Recreate(ref _loading)).Forget();

    protected override void OnDisable()
    {
        // Cancelled before the texture goes, so that a load still under way is told to stop before
        // the picture is cleared.
        CancellationTokenSourceHelper.SafeRelease(ref _loading);
        if (_image.Texture != null)
            _image.Texture.Destroy();
        _image.Texture = null;
        _image.Enabled = false;
    }

    private string GenerateImageUrl(string file) => $"{_configuration.StorageOriginServerUrl}app_image/download_content/{file}";

    private async Task LoadAsync(CancellationToken cancel)
    {
        var list = await _carouselRepository.GetCarouselImageUrlListAsync(GenerateImageUrl("room_image_master.json"), cancel);
        if (!list.Ok)
            _errorHandler.LogError(list.Error);
        // A failed list was logged above and ends here, as do an empty list and an empty file
        // name. The picture then stays disabled.
        if (list.Result is not { Count: > 0 } files || files[App.Random.Range(0, files.Count)] is not { Length: > 0 } file)
            return;
        var image = await _imageRepository.GetImageAsync(GenerateImageUrl(file), cancel);
        if (image.Ok)
        {
            // From here the component owns the texture, and OnDisable destroys it.
            _image.Texture = image.Result;
            _image.Enabled = true;
        }
        else
            _errorHandler.LogError(image.Error);
    }
}
