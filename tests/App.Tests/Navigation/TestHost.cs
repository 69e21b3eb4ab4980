/*
 * Turns what the view sends to its host into one line of text per message and keeps the lines in
 * order of arrival for tests to compare.
 */
namespace Tesmira.Features;

/// <summary>Notes what the view tells its host.</summary>
internal sealed class TestHost : INativeInterfaceOutput
{
    public List<string> Received { get; } = [];

    public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput) => Received.Add(nativeInterfaceOutput.ToString());

    public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput, object param)
    {
        if (param is not Dictionary<string, object?> output)
        {
            SendEvent(nativeInterfaceOutput);
            return;
        }
        // With no details the joined text is empty, and Trim takes off the space after the action.
        var details = output.GetValueOrDefault("param") as Dictionary<string, object?> ?? [];
        Received.Add($"{output["name"]}/{output["action"]} {string.Join(' ', details.Values)}".Trim());
    }

    public void SendTexture(TextureEventOutput output) => Received.Add(output.Name);
}
