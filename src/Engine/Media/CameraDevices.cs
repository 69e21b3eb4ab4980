namespace Engine;

/// <summary>The cameras of the device. Without one, a still picture stands in.</summary>
public sealed class CameraDevices
{
    public IReadOnlyList<CameraDevice> All => throw null!;

    /// <summary>Opens a camera at the nearest size and rate that it offers.</summary>
    public Task<CameraFeed> OpenAsync(CameraDevice device, int width, int height, int frameRate, CancellationToken cancel = default) => throw null!;
}

public sealed record CameraDevice(string Name, bool FacesUser);

/// <summary>The moving picture of an open camera.</summary>
public sealed class CameraFeed : IDisposable
{
    internal CameraFeed() { }

    public Texture Texture => throw null!;
    public Observable<Unit> NewPicture => throw null!;

    public void Dispose() => throw null!;
}
