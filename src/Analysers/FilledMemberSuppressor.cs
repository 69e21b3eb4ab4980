using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Analysers;

/// <summary>Templates and containers fill <c>[Authored]</c> and <c>[Inject]</c> members, so these need no <c>= null!</c>.</summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class FilledMemberSuppressor : DiagnosticSuppressor
{
    private static readonly SuppressionDescriptor Rule = new("FILLED001", "CS8618", "A template or a container fills the member.");

    public override ImmutableArray<SuppressionDescriptor> SupportedSuppressions => ImmutableArray.Create(Rule);

    public override void ReportSuppressions(SuppressionAnalysisContext context)
    {
        foreach (var diagnostic in context.ReportedDiagnostics)
        {
            // In a class with a constructor the warning is reported at the constructor, and has the member as an additional location.
            var location = diagnostic.AdditionalLocations.FirstOrDefault() ?? diagnostic.Location;
            if (location.SourceTree is not { } tree)
                continue;
            var node = tree.GetRoot(context.CancellationToken).FindNode(location.SourceSpan);
            var member = context.GetSemanticModel(tree).GetDeclaredSymbol(node, context.CancellationToken);
            if (member?.GetAttributes().Any(attribute => attribute.AttributeClass?.Name is "AuthoredAttribute" or "InjectAttribute") == true)
                context.ReportSuppression(Suppression.Create(Rule, diagnostic));
        }
    }
}
