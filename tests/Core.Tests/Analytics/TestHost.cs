/*
 * Records calls in their order, with an empty string for an event that has no parameter, so that
 * it is counted too.
 */
namespace Tesmira.Core;

/// <summary>Keeps what the view tells its host.</summary>
internal sealed class TestHost : INativeInterfaceOutput
{
    public List<object> Events { get; } = [];

    public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput) => Events.Add("");

    public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput, object param) => Events.Add(param);

    public void SendTexture(TextureEventOutput output) => Events.Add(output);
}
