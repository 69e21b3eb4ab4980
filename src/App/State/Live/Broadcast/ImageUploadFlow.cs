namespace Tesmira.Features;

/// <summary>A photo of a player, as a file.</summary>
public sealed record LiveGameImage(string FileName, int ImageType, byte[] Data);

/// <summary>Uploads the profile icon and the photos of a live game. After a failure it completes when the user has closed the message.</summary>
public sealed class ImageUploadFlow(ProfileRepository profileRepository, LiveGameRepository liveGameRepository, ErrorHandler errorHandler)
{
    /// <summary>Fails without a message if the server returns no upload URL.</summary>
    public async Task<bool> UploadProfileIconAsync(
        string fileName,
        byte[]? icon,
        ProfileRepository.ShootingLocationType type,
        CancellationToken cancellationToken
    ) =>
        icon is not null
        && await profileRepository.FetchImageUploadUrlAsync(cancellationToken) is { Ok: true } address
        && await errorHandler.AcceptsAsync(
            await profileRepository.UploadIconImageAsync(address.Result, fileName, icon, type, cancellationToken),
            cancellationToken
        );

    /// <summary>Null after a failure.</summary>
    public async Task<LiveGameImageUploadUser[]?> FetchLiveGameImageUploadUrlAsync(
        IReadOnlyList<string> pumloIds,
        IReadOnlyList<int> imageTypes,
        CancellationToken cancellationToken
    )
    {
        var response = await liveGameRepository.FetchLiveGameImageUploadUrlAsync(pumloIds, imageTypes, cancellationToken);
        return await errorHandler.AcceptsAsync(response, cancellationToken) ? response.Result : null;
    }

    public async Task<bool> UploadLiveGameImageAsync(
        LiveGameImage image,
        string? url,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) =>
        !string.IsNullOrEmpty(url)
        && await errorHandler.AcceptsAsync(
            await liveGameRepository.UploadLiveGameImageAsync(url, image.FileName, image.Data, image.ImageType, progress, cancellationToken),
            cancellationToken
        );
}
