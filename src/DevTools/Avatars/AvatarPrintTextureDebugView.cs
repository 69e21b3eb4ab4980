/*
 * Builds the buttons for photographing an avatar in the print poses and runs the service's
 * actions. Each button is stored with a condition for its use. RunAsync disables them all, awaits
 * one action, shows its message or error and then enables the buttons whose condition holds.
 * Opening the panel loads the poses in the same way; closing it releases the token source and the
 * exporter.
 */
namespace Tesmira.DevTools;

/// <summary>The panel of <see cref="AvatarPrintTextureDebugService"/>. All its buttons are disabled while the action of one is running.</summary>
public sealed class AvatarPrintTextureDebugView : DebugPanel
{
    /// <summary>
    /// This many buttons are built whatever the bundle holds, as it is loaded later. With four
    /// poses, the fifth and sixth stay disabled.
    /// </summary>
    private const int MaxShotButtonCount = 6;

    private readonly List<(Button Button, Func<bool> CanBeUsed)> _buttons = [];

    [Inject]
    private readonly AvatarPrintTextureDebugService _service;

    private TextureImage? _image;
    private CancellationTokenSource? _working;
    /// <summary>
    /// True from a shot until it is saved. If saving fails it stays true, so the user can try
    /// again.
    /// </summary>
    private bool _isUnsaved;

    private string ModeText => Text(_service.IsShotMode ? "avatar_print_export_msg2" : "avatar_print_export_msg1");

    protected override void Build()
    {
        Title.Text = Text("avatar_print_export");
        var row = Content.AddRow();
        var poses = Content.AddGrid(MaxShotButtonCount, cellHeight: 40);
        Add(
            row,
            "avatar_print_shot_mode",
            "",
            () => !_service.IsShotMode && _service.PoseCount > 0,
            cancel => ModeTextAfterAsync(_service.EnableShotMode(cancel))
        );
        Add(row, "avatar_print_update_avatar", "", () => _service.IsShotMode, cancel => ModeTextAfterAsync(_service.UpdateAvatarAsync(cancel)));
        Add(row, "avatar_print_save", "", () => _service.IsShotMode && _isUnsaved, _ => SaveAsync());
        foreach (var index in Enumerable.Range(0, MaxShotButtonCount))
            Add(
                poses,
                "avatar_print_shot",
                $"{index + 1}",
                () => _service.IsShotMode && index < _service.PoseCount,
                cancel => ShootAsync(index, cancel)
            );
        _image = Content.AddPicture("PrintPicture", 280);
    }

    /// <summary>
    /// The result of the loading is not looked at here: without a bundle PoseCount is 0, which
    /// keeps the shot mode's button disabled.
    /// </summary>
    protected override void OnEnable() => RunAsync(cancel => ModeTextAfterAsync(_service.LoadAvatarPrintParameterBundle(cancel))).Forget();

    protected override void OnDisable()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _working);
        _service.DisposeAvatarImageExporter();
    }

    /// <summary>
    /// The key and the number together name the button, as in "avatar_print_shot3", while its label
    /// is looked up by the key with the number as an argument.
    /// </summary>
    private void Add(SceneObject parent, string key, string number, Func<bool> canBeUsed, Func<CancellationToken, Task<string>> work) =>
        _buttons.Add((parent.AddButton(key + number, Text(key, number), () => RunAsync(work).Forget()), canBeUsed));

    /// <param name="work">Returns the text of the result line.</param>
    private async Task RunAsync(Func<CancellationToken, Task<string>> work)
    {
        _buttons.ForEach(static entry => entry.Button.Interactable = false);
        try
        {
            ShowInfoMessage(await work(CancellationTokenSourceHelper.Recreate(ref _working)));
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            ShowErrorMessage(error.Message);
        }
        // The conditions are asked only now, because the action may have changed the mode or the
        // number of poses. A cancelled action does not get here, so the buttons stay disabled
        // until the next run, such as when the panel opens again.
        _buttons.ForEach(static entry => entry.Button.Interactable = entry.CanBeUsed());
    }

    private async Task<string> ModeTextAfterAsync(Task work)
    {
        // Awaited first, since the work can switch the shot mode on or off and ModeText depends on
        // it.
        await work;
        return ModeText;
    }

    private async Task<string> ShootAsync(int index, CancellationToken cancel)
    {
        await _service.ShotAvatarPrintTextureAsync(index, cancel);
        // The service has destroyed the texture of the shot before, so the picture must get the
        // new one.
        _image!.ShowFitted(_service.Texture);
        _isUnsaved = true;
        return Text("avatar_print_export_msg3");
    }

    private async Task<string> SaveAsync()
    {
        var path = await _service.SaveAvatarPrintTexture();
        _isUnsaved = false;
        return $"{Text("avatar_print_export_msg4")}\n{path}";
    }
}
