/*
 * Holds the capturing state last sent or received, and compares it with the local camera service
 * to tell whether there is something new to send.
 */
namespace Tesmira.Worlds;

/// <summary>Tells the other members whether a member is filming a short clip.</summary>
public sealed class ShortsCameraSyncComponent(int memberId, string tag, bool isSender, ShortsCameraService shortsCameraService) : IWorldSyncComponent
{
    /// <summary>
    /// A sender starts with the current state, so it isn't dirty at first; others start with false
    /// until SetData.
    /// </summary>
    private readonly ReactiveProperty<bool> _isCapturing = new(isSender && shortsCameraService.IsCapturing.CurrentValue);

    public int MemberId => memberId;
    public string Tag => tag;
    public bool IsSender { get; set; } = isSender;
    public bool IsDirty => _isCapturing.Value != shortsCameraService.IsCapturing.CurrentValue;
    public ReadOnlyReactiveProperty<bool> IsCapturing => _isCapturing;

    public byte[] GetData() => new Dunmere.ShortsCameraStatus { IsCapturing = shortsCameraService.IsCapturing.CurrentValue }.ToByteArray();

    public void SetData(byte[] data) => _isCapturing.Value = Dunmere.ShortsCameraStatus.Parser.ParseFrom(data).IsCapturing;

    /// <summary>
    /// Call it after GetData, which reads the service and leaves the state dirty.
    /// </summary>
    public void ClearIsDirty() => _isCapturing.Value = shortsCameraService.IsCapturing.CurrentValue;

    public void Dispose() { }
}
