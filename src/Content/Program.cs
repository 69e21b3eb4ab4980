using System.Diagnostics;
using Tesmira.Content;

// Builds all content files from the folder "content" of the project into "build/content".
var watch = Stopwatch.StartNew();
var project = ProjectFolder.Find(Environment.CurrentDirectory) ?? ProjectFolder.Find(AppContext.BaseDirectory);
if (project == null)
{
    Console.Error.WriteLine("Start this inside the project: no folder above holds Tesmira.slnx.");
    return 1;
}

var faults = new ContentBuild(project, Generators.All).Run(Console.WriteLine);
foreach (var fault in faults)
    Console.Error.WriteLine(fault);
Console.WriteLine(faults.Count == 0 ? $"Content is ready after {watch.Elapsed.TotalSeconds:0.0} s." : $"Content has {faults.Count} faults.");
return faults.Count == 0 ? 0 : 1;
