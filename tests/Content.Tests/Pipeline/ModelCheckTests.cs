/*
 * Writes two small models into a temporary folder and lets ModelCheck read them all. One is valid
 * and the other refers to a mesh that does not exist, so exactly one fault must come back, and it
 * has to start with the file's name.
 */
namespace Tesmira.Content;

public sealed class ModelCheckTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("models-").FullName;

    [Fact]
    public void An_invalid_model_is_reported_by_its_name()
    {
        Write("Sound.glb", new GlbWriter());
        var torn = new GlbWriter();
        // No mesh is ever added, so index 7 leads nowhere.
        torn.SetMesh(torn.AddNode("Hat", -1, Matrix4x4.Identity), mesh: 7, skin: null);
        Write("Torn.glb", torn);

        using var check = new ModelCheck();
        var fault = Assert.Single(check.Faults([_folder])).Fault;

        Assert.StartsWith("Torn.glb is no sound model: Unresolved reference: 7", fault);
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private void Write(string name, GlbWriter model)
    {
        // Gives every model at least one node. Finish follows at once, so anything else has to be
        // added before the call.
        model.AddNode("Root", -1, Matrix4x4.Identity);
        File.WriteAllBytes(Path.Combine(_folder, name), model.Finish());
    }
}
