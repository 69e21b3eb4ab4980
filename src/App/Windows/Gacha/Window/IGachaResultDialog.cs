namespace Tesmira.Features;

/// <summary>The dialog of a draw of any kind, as the reveal leads it.</summary>
public interface IGachaResultDialog
{
    /// <summary>Null once it is gone.</summary>
    SceneObject? DialogObject { get; }

    /// <summary>What the reveal counts as while it plays.</summary>
    DialogType AnimationDialogType { get; }
    Observable<Unit> OnClickSkip { get; }

    /// <summary>Goes on as if Next had been tapped.</summary>
    void OnClickNextInvoke();
    Task OnClickOkAsync();
    Task OnClickNextAsync();
    Task OnClickCancelAsync();
    int GetGachaItemListDisplayIndex();
    Task ShowAsync(CancellationToken cancellationToken);
    void Close();
}
