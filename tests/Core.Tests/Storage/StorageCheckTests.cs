/*
 * Checks the storage check on a new folder and on an impossible one.
 */
namespace Tesmira.Core;

public class StorageCheckTests
{
    [Fact]
    public void The_storage_check_detects_a_folder_that_cannot_be_written_and_leaves_no_files()
    {
        var folder = Directory.CreateTempSubdirectory("storage-").FullName;
        var file = Path.Combine(folder, "file");

        Assert.Equal(StorageState.Fine, StorageCheck.Of(Path.Combine(folder, "new")));
        Assert.Empty(Directory.GetFiles(folder, "*", SearchOption.AllDirectories));
        File.WriteAllText(file, "");
        // A path below a file cannot become a folder, whatever rights the user has.
        Assert.Equal(StorageState.ReadOnly, StorageCheck.Of(Path.Combine(file, "below")));

        Directory.Delete(folder, recursive: true);
    }
}
