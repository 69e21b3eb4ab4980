namespace Tesmira.Features;

/// <summary>Notes what the view tells its host.</summary>
internal sealed class TestHost : INativeInterfaceOutput
{
    public List<string> Heard { get; } = [];

    public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput) => Heard.Add(nativeInterfaceOutput.ToString());

    public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput, object param)
    {
        if (param is not Dictionary<string, object?> output)
        {
            SendEvent(nativeInterfaceOutput);
            return;
        }
        var details = output.GetValueOrDefault("param") as Dictionary<string, object?> ?? [];
        Heard.Add($"{output["name"]}/{output["action"]} {string.Join(' ', details.Values)}".Trim());
    }

    public void SendTexture(TextureEventOutput output) => Heard.Add(output.Name);
}
