namespace Tesmira.Features;

/// <summary>Uploads images while more are being made. With <see cref="WaitForUpload"/> at most two run at a time. Nothing is retried.</summary>
public sealed class ImageUploadSequencer(IImageUploadRepository uploadRepository) : IDisposable
{
    private const int UploadParallelCount = 2;

    private readonly Subject<IReadOnlyDictionary<int, float>> _progressed = new();
    private readonly Dictionary<int, float> _progress = [];
    private readonly List<Task<AvatarImageUploadObject>> _uploads = [];
    private readonly CancellationTokenSource _cancellation = new();
    private PumloError? _firstError;

    /// <summary>The upload progress of each registered image, by its id.</summary>
    public Observable<IReadOnlyDictionary<int, float>> ProgressObservable => _progressed;

    public Task WaitForUpload(CancellationToken cancellationToken) =>
        App.Frame.Until(() => _uploads.Count(static upload => !upload.IsCompleted) < UploadParallelCount, cancellationToken);

    /// <summary>Starts the image's upload. An image without bytes is ignored.</summary>
    public void RegisterImageUploadObject(AvatarImageUploadObject? image)
    {
        if (image?.TextureBytes is null or [])
            return;
        _progress[image.Id] = 0;
        _uploads.Add(UploadAsync(image));
    }

    /// <summary>Completes when all registered uploads have ended; true if none has failed.</summary>
    public async Task<bool> WaitForUploadComplete(CancellationToken cancellationToken)
    {
        await Task.WhenAll(_uploads).WaitAsync(cancellationToken);
        return _firstError is null;
    }

    public PumloError GetUploadError() => _firstError.GetValueOrDefault();

    /// <summary>Forgets the uploads, before they are made again.</summary>
    public void Clear()
    {
        _uploads.Clear();
        _firstError = null;
    }

    /// <summary>Cancels the uploads that still run.</summary>
    public void Dispose() => _cancellation.Cancel();

    private async Task<AvatarImageUploadObject> UploadAsync(AvatarImageUploadObject image)
    {
        using (image)
        {
            var progress = new ImmediateProgress<float>(part => SetProgress(image.Id, part));
            var response = await uploadRepository.UploadImageAsync(image.Url, image.TextureBytes!, progress, _cancellation.Token);
            if (response.Ok)
                return image;
            image.Error = response.Error;
            _firstError ??= response.Error;
            return image;
        }
    }

    private void SetProgress(int id, float part)
    {
        _progress[id] = part;
        _progressed.OnNext(_progress);
    }
}
