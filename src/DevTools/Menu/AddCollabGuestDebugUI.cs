namespace Tesmira.DevTools;

/// <summary>Forces a user into the broadcaster's live as a collab guest.</summary>
public sealed class AddCollabGuestDebugUI : DebugPanel
{
    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly CollabApi _collabApi;

    /// <summary>Users whom the local servers make when they are first called as guests.</summary>
    private static readonly string[] SamplePumloIds = [.. Enumerable.Range(1, 12).Select(static number => $"sampleguest{number:D15}")];

    /// <summary>Only the broadcaster of a running live can add a guest.</summary>
    public static bool IsValid(string ownId, string inputId, int mediaId, string? mediaOwnerId) =>
        mediaId >= 1 && inputId != "" && mediaOwnerId == ownId;

    protected override void Build()
    {
        Title.Text = Text("add_collab_guest");
        var input = Content.AddField("GuestId", "pumloId");
        var buttons = Content.AddRow();
        buttons.AddButton("collab_guest_sample", () => input.Text = SamplePumloIds[App.Random.Range(0, SamplePumloIds.Length)]);
        buttons.AddButton("debug_log_clear", () => input.Text = "");
        buttons.AddButton("collab_guest_add", () => AddCollabGuestAsync(input).Forget());
    }

    private async Task AddCollabGuestAsync(InputField input)
    {
        var mediaId = _liveService.MediaId.Value;
        if (!IsValid(_appDataHolder.PumloId, input.Text, mediaId, _liveService.MediaOwnerPumloId.Value))
            ShowErrorMessage(Text("collab_guest_invalid"));
        else if (await _collabApi.AddCollabGuestForLabAsync(mediaId, input.Text))
            input.Text = "";
    }
}
