namespace Tesmira.Core;

public class StorageCheckTests
{
    [Fact]
    public void A_folder_takes_what_it_can_keep_and_stays_clean()
    {
        var folder = Directory.CreateTempSubdirectory("storage-").FullName;
        var file = Path.Combine(folder, "file");

        Assert.Equal(StorageState.Fine, StorageCheck.Of(Path.Combine(folder, "new")));
        Assert.Empty(Directory.GetFiles(folder, "*", SearchOption.AllDirectories));
        File.WriteAllText(file, "");
        Assert.Equal(StorageState.ReadOnly, StorageCheck.Of(Path.Combine(file, "below")));

        Directory.Delete(folder, recursive: true);
    }
}
