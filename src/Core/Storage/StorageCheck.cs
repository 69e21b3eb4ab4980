namespace Tesmira.Core;

/// <summary>Whether data can be stored in the user's folder.</summary>
public enum StorageState
{
    Fine,
    Full,
    ReadOnly,
}

/// <summary>Writes a test file, which is the only reliable check on every system.</summary>
public static class StorageCheck
{
    private const int TestFileBytes = 1 << 20;

    // "No space left" and "quota exceeded" of Unix systems, "disk full" of Windows.
    private static readonly int[] FullCodes = [28, 122, 69, unchecked((int)0x80070070)];

    public static StorageState Of(string folder)
    {
        try
        {
            Directory.CreateDirectory(folder);
            var path = Path.Combine(folder, Path.GetRandomFileName());
            using var file = new FileStream(path, FileMode.CreateNew, FileAccess.Write, FileShare.None, bufferSize: 1, FileOptions.DeleteOnClose);
            file.Write(new byte[TestFileBytes]);
            return StorageState.Fine;
        }
        catch (IOException error) when (FullCodes.Contains(error.HResult))
        {
            return StorageState.Full;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return StorageState.ReadOnly;
        }
    }

    /// <summary>What to tell the user, or null when all is well.</summary>
    public static string? ErrorMessageFor(string folder) =>
        Of(folder) switch
        {
            StorageState.Full => Localizer.GetString(Label.StorageFull),
            StorageState.ReadOnly => Localizer.GetFormattedString(Label.StorageReadOnly, folder),
            _ => null,
        };
}
