using System.Diagnostics;
using Tesmira.Content;
using Tesmira.Landmarks;

// Builds all content files from the folder "content" of the project into "build/content".
// "sheet FILE FOLDER …" then makes a contact sheet of models and pictures, such as: sheet a.png content/bundled/Prefabs/Gift.
// "looks FILE VIEWS LOOKS" photographs avatars, such as: looks a.png face,full "F001 0002 Ha0003:6 To0004" "M001 0003 Ha0002".
var watch = Stopwatch.StartNew();
var project = ProjectFolder.Find(Environment.CurrentDirectory) ?? ProjectFolder.Find(AppContext.BaseDirectory);
if (project == null)
{
    Console.Error.WriteLine("Start this inside the project: no folder above holds Tesmira.slnx.");
    return 1;
}

IReadOnlyList<string> faults;
try
{
    // No content is made from the tracking models, so they can be downloaded at the same time.
    var models = Task.Run(() => ModelPackage.Install(Path.Combine(project.Output, ModelPackage.FolderName)));
    faults = new ContentBuild(project, Generators.Of(project)).Run(Console.WriteLine);
    await models;
    if (faults.Count == 0 && args is ["sheet", var sheet, .. var folders])
        new ThingSheet(project).Save(sheet, folders);
}
catch (Exception fault) when (fault is ContentException or IOException or UnauthorizedAccessException)
{
    faults = [fault.Message];
}
foreach (var fault in faults)
    Console.Error.WriteLine(fault);
Console.WriteLine(faults.Count == 0 ? $"Content is ready after {watch.Elapsed.TotalSeconds:0.0} s." : $"Content has {faults.Count} faults.");
if (faults.Count == 0 && args is ["looks", var file, var views, .. var looks])
{
    var chosen = looks.Select(look => look.Split(' ', 3)).Select(look => (look[0], look[1], look.ElementAtOrDefault(2) ?? "")).ToList();
    var names = views.Split(',');
    var shapes = new List<(string, float)>();
    foreach (var shape in names.Where(name => name.Contains('=')).Select(name => name.Split('=')))
        shapes.Add((shape[0], float.Parse(shape[1])));
    new ContactSheet(project).Save(file, chosen, [.. names.Where(name => !name.Contains('='))], shapes);
}
return faults.Count == 0 ? 0 : 1;
