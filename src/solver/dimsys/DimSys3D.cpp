#include "solver/dimsys/DimSys3D.h"

#include <utility>

#include "solver/dimsys/DimSys3DLibrary.h"

namespace VOVERAD019 {

// What the managers are told when their journal starts and ends.
enum JournalLevel { kStartVrm = 7, kEndVrm = 16, kStartJxm = 12, kEndJxm = 0 };
constexpr int kVrmDetail = 20;

std::exception_ptr LibraryRequest::exception_;

LibraryRequest::~LibraryRequest() noexcept(false) {
  --depth_;
  if (!exception_) return;
  const std::exception_ptr exception = std::exchange(exception_, nullptr);
  if (depth_ == 0) vrm_.reset();
  if (std::uncaught_exceptions() == uncaughtExceptions_) std::rethrow_exception(exception);
}

void LibraryRequest::KeepException() {
  if (!exception_) exception_ = std::current_exception();
}

std::unique_ptr<DimSys> DimSys::CreateDimSys3D(int behaviourVersion, std::FILE* journal) {
  return std::make_unique<DimSys3D>(behaviourVersion, journal);
}

DimSys3D::Library::Library(DimSys3D& dimSys, int behaviourVersion)
    : vrm(static_cast<DimSys*>(&dimSys), behaviourVersion), jxm(static_cast<DimSys*>(&dimSys), behaviourVersion, vrm) {
  RegisterCallbacks(vrm, jxm);
}

DimSys3D::DimSys3D(int behaviourVersion, std::FILE* journal)
    : library_(std::make_unique<Library>(*this, behaviourVersion)) {
  if (journal) {
    QS3X_file_construct_full(library_->journal, journal, std::fwrite, std::fflush);
    library_->vrm.journal_by_ptr(&library_->journal, kStartVrm, kVrmDetail);
    library_->jxm.journal_by_ptr(&library_->journal, kStartJxm, 0);
  }
  library_->jxm.initialise();
}

DimSys3D::~DimSys3D() { CloseJournal(); }

const char* DimSys3D::DebugGetDimSysName(bool shortName) const { return shortName ? "Q3" : "QS3X"; }

void DimSys3D::CloseJournal() {
  if (!library_->journal.stream) return;
  library_->vrm.journal_by_ptr(&library_->journal, kEndVrm, kVrmDetail);
  library_->jxm.journal_by_ptr(&library_->journal, kEndJxm, 0);
  library_->journal.stream = nullptr;
}

}  // namespace VOVERAD019
