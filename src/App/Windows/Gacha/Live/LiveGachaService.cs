/*
 * Copies the owner's gacha result to the viewers through the motion stream. The owner's side turns
 * it into protobuf and then into Base64 text under one data id; a viewer's side watches that id,
 * reads the text back and opens or closes a dialog. The base class holds the transport and the
 * dialog's life, and LiveGachaService supplies the id, the reader and the checks. On the viewer's
 * side Start needs a matching Stop, which ends the subscription.
 */
using System.Text.Json;
using Google.Protobuf;
using Sarnet = Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Mirrors the owner's result dialog on the viewers' devices, through additional data in the motion stream.</summary>
public abstract class LiveResultMirror<TResult>(SarnetMotionSyncService stream, SarnetAdditionalDataId id, Func<string?, TResult?> read)
    where TResult : class
{
    private IDisposable? _following;
    private GachaResultDialogBase? _dialog;
    private string? _shown;

    /// <summary>Null closes the viewers' dialogs.</summary>
    protected void Send(IMessage? result)
    {
        if (stream.IsViewer)
            return;
        // A message with only default values serializes to no bytes and so to an empty text. That
        // is not sent, because viewers take an empty text for a packet without the value.
        if (result is null)
            stream.MotionDataBuilder.AdditionalTrackBuilder.RemoveAdditionalData(id);
        else if (Convert.ToBase64String(result.ToByteArray()) is { Length: > 0 } text)
            stream.MotionDataBuilder.AdditionalTrackBuilder.SetAdditionalData(id, text);
    }

    /// <summary>
    /// Does nothing for the owner, and a second call before Stop keeps the first subscription and
    /// its callback. If the values A, empty, A, null arrive, the first opens a dialog, the next two
    /// are skipped and null closes it.
    /// </summary>
    protected void Start(Func<TResult, GachaResultDialogBase?> show)
    {
        if (stream.IsViewer)
            _following ??= stream
                .ReceivedAdditionalData.Select(_ => stream.MotionDataConsumer.AdditionalTrackConsumer.GetAdditionalData(id))
                // Empty if this packet does not repeat the value; null once the owner has closed the dialog.
                .Where(value => value != "" && value != _shown)
                .Subscribe(Follow);

        void Follow(string? value)
        {
            _shown = value;
            if (read(value) is { } result)
                _dialog = show(result);
            else
                CloseDialog();
        }
    }

    protected void Stop()
    {
        _following?.Dispose();
        _following = null;
        // Forgotten so that the same value can open the dialog again after a new Start.
        _shown = null;
        CloseDialog();
    }

    private void CloseDialog()
    {
        // The dialog may already be gone, with its object destroyed, when the owner's side closes
        // it.
        if (_dialog != null && _dialog.DialogObject != null)
            _dialog.Close();
        _dialog = null;
    }
}

public sealed class LiveGachaService(SarnetMotionSyncService stream)
    : LiveResultMirror<GachaResult>(stream, SarnetAdditionalDataId.GachaResult, DeserializeGachaResult)
{
    /// <summary>Null for what cannot be read, or cannot be shown. Older senders write JSON.</summary>
    public static GachaResult? DeserializeGachaResult(string? text)
    {
        try
        {
            // Base64 text cannot contain a brace, so the first character is enough to tell JSON
            // from protobuf.
            var result =
                string.IsNullOrEmpty(text) ? null
                : text[0] == '{' ? ServerJson.Read<GachaResult>(text)
                : GachaResult.From(Sarnet.GachaResult.Parser.ParseFrom(Convert.FromBase64String(text)));
            return result is not null && CanBeShown(result) ? result : null;
        }
        catch (Exception error) when (error is FormatException or InvalidProtocolBufferException or JsonException)
        {
            return null;
        }
    }

    public void SendGachaResultFromHost(GachaResult? result) => Send(result?.CreateResultForSendProtobuf());

    public void StartSyncGachaResultForViewerDialog(Func<GachaResult, GachaResultDialog?> show) => Start(show);

    public void StopSyncGachaResultForViewerDialog() => Stop();

    /// <summary>JSON can leave out anything, and its lists can contain null.</summary>
    private static bool CanBeShown(GachaResult result) =>
        result is { DisplayIndex: >= 0, Items.Count: > 0 and <= GachaConsumeType.Times10Ren }
        && result.Items.All(IsComplete)
        && result.ExchangeGroups.All(static group =>
            group is { ItemIds: not null, ExchangeTargetItems.Count: <= PartsSet.MaxColors } && group.ExchangeTargetItems.All(IsComplete)
        )
        && result.ItemExchanges.All(static exchange => exchange is { ItemIndex: >= 0 } && IsComplete(exchange.ExchangeItem));

    private static bool IsComplete(GachaItem? item) => item is not null && item.PartsSets.All(static set => set is not null);
}
