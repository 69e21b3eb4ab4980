/*
 * Passes furniture gacha results from the host to viewers through the mirror that the base class
 * provides. The host hands over a result, or null; for viewers the base class gets
 * DeserializeGachaResult as its reader, which expects a protobuf message in Base64.
 */
using Google.Protobuf;
using Sarnet = Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

public sealed class LiveFurnitureGachaService(SarnetMotionSyncService stream)
    : LiveResultMirror<FurnitureGachaResult>(stream, SarnetAdditionalDataId.FurnitureGachaResult, DeserializeGachaResult)
{
    /// <summary>Null for a result that cannot be read or shown.</summary>
    public static FurnitureGachaResult? DeserializeGachaResult(string? text)
    {
        try
        {
            var result = FurnitureGachaResult.From(Sarnet.FurnitureGachaResult.Parser.ParseFrom(Convert.FromBase64String(text ?? "")));
            // Between one and Times10Ren items pass. An empty or longer list, or a negative
            // DisplayIndex, gives null.
            return result is { DisplayIndex: >= 0, Items.Count: > 0 and <= GachaConsumeType.Times10Ren } ? result : null;
        }
        catch (Exception error) when (error is FormatException or InvalidProtocolBufferException)
        {
            return null;
        }
    }

    public void SendFurnitureGachaResultFromHost(FurnitureGachaResult? result) => Send(result?.CreateResultForSendProtobuf());

    public void StartSyncFurnitureGachaResultForViewer(Func<FurnitureGachaResult, FurnitureGachaResultDialog?> show) => Start(show);

    public void StopSyncFurnitureGachaResultForViewer() => Stop();
}
