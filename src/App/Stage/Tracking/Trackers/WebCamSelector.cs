using System.Diagnostics.CodeAnalysis;

namespace Tesmira.Features;

/// <summary>Chooses among the machine's cameras.</summary>
public sealed class WebCamSelector
{
    private IReadOnlyList<CameraDevice>? _webCamDevices;

    /// <summary>Returns the first back camera if one is wanted and available, otherwise the front camera with the widest image.</summary>
    public static CameraDevice? Choose(IEnumerable<CameraDevice> devices, bool isFront) =>
        devices.FirstOrDefault(device => !isFront && !device.FacesUser) ?? devices.Where(device => device.FacesUser).MaxBy(device => device.MaxWidth);

    /// <summary>Reads the list of cameras again.</summary>
    public void Initialize() => _webCamDevices = App.CameraDevices.All;

    public bool TryGetWebCamDevice(bool isFront, [NotNullWhen(true)] out CameraDevice? device)
    {
        _webCamDevices ??= App.CameraDevices.All;
        device = Choose(_webCamDevices, isFront);
        return device is not null;
    }
}
