namespace Tesmira.Features;

/// <summary>An image that the server has requested.</summary>
/// <param name="UrlOf">The upload URL for a layer; null or empty if the server gave none.</param>
/// <param name="Layers">How many of the exported layers are sent.</param>
public sealed record AvatarImageOrder(
    int MasterId,
    AvatarImageParameter Parameter,
    AvatarImageExportOptions Options,
    Func<AvatarImageLayer.LayerType, string?> UrlOf,
    int Layers = 1
);

public readonly record struct AvatarImageHash(int MasterId, AvatarImageLayer.LayerType LayerType, string Hash);

public enum AvatarImageUploadStatus
{
    Success,
    ExportError,
    UploadError,
}

/// <summary>Draws, encodes, hashes and uploads images under one nonce. Stamps, reactions and mini avatars all go this way.</summary>
/// <param name="salt">The product's key, which the server has too.</param>
public sealed class AvatarImageUploadRun(IImageUploadRepository repository, string salt, RetryDecision checkRetry)
{
    public string Nonce { get; } = AvatarImageUtility.GetNonce(AvatarImageUtility.NonceBytesLength);

    /// <summary>If an upload fails and the retry decision allows it, all images are made and uploaded again. No upload runs on afterwards.</summary>
    public async Task<(AvatarImageUploadStatus Status, List<AvatarImageHash> Hashes)> UploadAsync(
        Func<AvatarImageOrder, Task<List<AvatarImageExportResult>>> export,
        IReadOnlyList<AvatarImageOrder> orders,
        Action<float>? progress,
        CancellationToken cancel
    )
    {
        var expected = orders.Sum(static order => order.Layers);
        using var sequencer = new ImageUploadSequencer(repository);
        using var reports = sequencer.ProgressObservable.Subscribe(parts => progress?.Invoke(parts.Values.Sum() / expected));
        try
        {
            while (true)
            {
                var hashes = new List<AvatarImageHash>();
                foreach (var order in orders)
                {
                    await sequencer.WaitForUpload(cancel);
                    await RegisterAsync(sequencer, order, await export(order), hashes, cancel);
                }
                if (await sequencer.WaitForUploadComplete(cancel))
                    return hashes.Count == expected
                        ? (AvatarImageUploadStatus.Success, hashes)
                        : throw new InvalidDataException($"Only {hashes.Count} of {expected} images have both a layer and an address.");
                if (!await checkRetry(sequencer.GetUploadError(), cancel))
                    return (AvatarImageUploadStatus.UploadError, []);
                sequencer.Clear();
            }
        }
        catch (InvalidDataException error)
        {
            App.Log.Warning($"The avatar's images cannot be made: {error.Message}");
            return (AvatarImageUploadStatus.ExportError, []);
        }
    }

    private async Task RegisterAsync(
        ImageUploadSequencer sequencer,
        AvatarImageOrder order,
        List<AvatarImageExportResult> layers,
        List<AvatarImageHash> hashes,
        CancellationToken cancel
    )
    {
        try
        {
            foreach (var layer in layers.Take(order.Layers))
            {
                if (!Uri.TryCreate(order.UrlOf(layer.LayerType), UriKind.Absolute, out var url))
                    continue;
                var bytes = await AvatarImageUtility.EncodeTextureAsync(layer.Texture, cancel);
                sequencer.RegisterImageUploadObject(new AvatarImageUploadObject(hashes.Count, url.OriginalString, bytes));
                hashes.Add(new(order.MasterId, layer.LayerType, AvatarImageUploadObject.ComputeHash(bytes, Nonce, salt)));
            }
        }
        finally
        {
            layers.ForEach(static layer => layer.Texture.Destroy());
        }
    }
}
