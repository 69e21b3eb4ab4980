namespace Tesmira.Desktop;

/// <summary>The folder "Tesmira" among the user's pictures. A file appears there complete or not at all, and never replaces another.</summary>
internal sealed class Album(string folder)
{
    /// <summary>A program that was started with a data folder of its own keeps its album there.</summary>
    public static Album OfUser =>
        new(
            HostApp.Current.Options.DataFolder == new HostOptions().DataFolder
            && Environment.GetFolderPath(Environment.SpecialFolder.MyPictures, Environment.SpecialFolderOption.DoNotVerify)
                is { Length: > 0 } pictures
                ? Path.Combine(pictures, "Tesmira")
                : Path.Combine(HostApp.Current.Options.UserFolder, "album")
        );

    public string Folder => folder;

    public static bool IsMovie(string file) => MovieWriter.Codecs.Any(codec => codec.Extension == Path.GetExtension(file));

    /// <summary>Tells the user that something is in the album.</summary>
    public static void ShowSavedToast() => HostApp.Current.ShowSavedToast(Localizer.GetString(Label.HostAlbumSaved), OfUser.Folder);

    /// <summary>A file name in the user's language, such as "Photo 2031-04-05 18.30.12".</summary>
    public static string Dated(string label) => FormattableString.Invariant($"{Localizer.GetString(label)} {DateTime.Now:yyyy-MM-dd HH.mm.ss}");

    /// <summary>Returns null, and tells the user why, if the file cannot be saved.</summary>
    public static async Task<string?> TrySaveAsync(Task<string> saving)
    {
        try
        {
            return await saving;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            HostApp.Current.ShowNotice(Localizer.GetString(Label.HostAlbumNotSaved), error.Message);
            return null;
        }
    }

    public Task<string> SaveAsync(string name, byte[] png) =>
        SaveAsync(
            name,
            ".png",
            draft =>
            {
                File.WriteAllBytes(draft, png);
                return Task.CompletedTask;
            }
        );

    /// <summary>Returns the path of the new file.</summary>
    /// <param name="write">Writes the file at the path that it is given.</param>
    public async Task<string> SaveAsync(string name, string extension, Func<string, Task> write)
    {
        var draft = Path.Combine(Directory.CreateDirectory(folder).FullName, $".{Guid.NewGuid():N}{extension}");
        // The code below doesn't run once the program quits, so the unfinished file is deleted here.
        using var quitting = App.Lifecycle.Quitting.Subscribe(_ => File.Delete(draft));
        try
        {
            await write(draft);
            for (var number = 1; ; number++)
            {
                var file = Path.Combine(folder, number == 1 ? name + extension : $"{name} ({number}){extension}");
                if (Path.Exists(file))
                    continue;
                File.Move(draft, file, overwrite: false);
                return file;
            }
        }
        finally
        {
            File.Delete(draft);
        }
    }

    /// <summary>Waits until the user's album holds this many files of the pattern, such as "*.png".</summary>
    [Step("album")]
    private static Task Holds(Journey journey, string pattern, float count) =>
        journey.UntilAsync(() =>
            (Directory.Exists(OfUser.Folder) ? Directory.GetFiles(OfUser.Folder, pattern).Length : 0) is var found && found == count
                ? true
                : throw new InvalidOperationException($"The album holds {found} of {pattern}.")
        );
}
